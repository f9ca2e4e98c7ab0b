namespace Rollendra.Game.Core;

/// <summary>Small sums on the components of vectors.</summary>
public static partial class VectorExtensions
{
    public static Vector3 SetX(this Vector3 vector3, float x) => new(x, vector3.y, vector3.z);
    public static Vector3 SetY(this Vector3 vector3, float y) => new(vector3.x, y, vector3.z);
    public static Vector3 SetZ(this Vector3 vector3, float z) => new(vector3.x, vector3.y, z);
    public static Vector2 SetX(this Vector2 vector2, float x) => new(x, vector2.y);
    public static Vector2 SetY(this Vector2 vector2, float y) => new(vector2.x, y);

    public static Vector2 FromXY(this Vector3 vector) => new(vector.x, vector.y);

    /// <summary>The place on the ground plane.</summary>
    public static Vector2 FromXZ(this Vector3 vector) => new(vector.x, vector.z);
    public static Vector2 FromZY(this Vector3 vector) => new(vector.z, vector.y);

    /// <summary>A place on the ground plane as a point at height 0.</summary>
    public static Vector3 ToXZ(this Vector2 vector) => new(vector.x, 0, vector.y);

    public static Vector2 Add(this Vector2 v, float f) => new(v.x + f, v.y + f);

    /// <summary>Leaves z as it is.</summary>
    public static Vector3 Add(this Vector3 v, float f) => new(v.x + f, v.y + f, v.z);

    public static Vector3 Multiply(this Vector3 vectorA, Vector3 vectorB) => Vector3.Scale(vectorA, vectorB);
    public static Vector2 Multiply(this Vector2 vectorA, Vector2 vectorB) => vectorA * vectorB;
    public static Vector3 Multiply(this Vector3 vectorA, float value) => vectorA * value;
    public static Vector2 Multiply(this Vector2 vectorA, float value) => vectorA * value;

    public static Vector3 Divide(this Vector3 vectorA, Vector3 vectorB) =>
        new(vectorA.x / vectorB.x, vectorA.y / vectorB.y, vectorA.z / vectorB.z);
    public static Vector2 Divide(this Vector2 vectorA, Vector2 vectorB) => vectorA / vectorB;

    public static float Sum(this Vector2 vector) => vector.x + vector.y;
    public static float Sum(this Vector3 vector) => vector.x + vector.y + vector.z;

    public static Vector3 Abs(this Vector3 vector) => new(MathF.Abs(vector.x), MathF.Abs(vector.y), MathF.Abs(vector.z));
    public static Vector2 Abs(this Vector2 vector) => new(MathF.Abs(vector.x), MathF.Abs(vector.y));

    public static Vector3 Flip(this Vector3 vector) => vector * -1;

    /// <summary>Makes a vector at least so long; one without a direction stays zero.</summary>
    public static Vector3 Max(this Vector3 vector, float max)
    {
        var length = vector.Length;
        return vector.Normalized * (length > max ? length : max);
    }

    public static Vector3 Clamp(this Vector3 vector, float min, float max) =>
        new(Clamp(vector.x, min, max), Clamp(vector.y, min, max), Clamp(vector.z, min, max));

    public static Vector3 Clamp(this Vector3 vector, Vector3 min, Vector3 max) =>
        new(Clamp(vector.x, min.x, max.x), Clamp(vector.y, min.y, max.y), Clamp(vector.z, min.z, max.z));

    public static Vector2 Clamp(this Vector2 vector, float min, float max) =>
        new(Clamp(vector.x, min, max), Clamp(vector.y, min, max));

    public static Vector2 Clamp(this Vector2 vector, Vector2 min, Vector2 max) =>
        new(Clamp(vector.x, min.x, max.x), Clamp(vector.y, min.y, max.y));

    /// <summary>Gives a value even when the bounds are the wrong way round, as typed settings may be.</summary>
    private static float Clamp(float value, float min, float max) => value < min ? min : value > max ? max : value;

    public static Vector3 Snap(this Vector3 vector, float roundTo, float precision = float.MaxValue, float offset = 0) => new(
        Snap(vector.x, roundTo, precision, offset),
        Snap(vector.y, roundTo, precision, offset),
        Snap(vector.z, roundTo, precision, offset));

    /// <summary>The nearest line of a grid that is moved by minus the offset, unless it lies farther away than the precision.</summary>
    public static float Snap(this float value, float roundTo, float precision = float.MaxValue, float offset = 0)
    {
        var count = (int)Math.Round((double)((value + offset) / roundTo));
        var snapped = Times(roundTo, count) - offset;
        return MathF.Abs(snapped - value) < precision ? snapped : value;
    }

    /// <summary>Ten steps of 0.01 are 0.1 to the last bit, or stored levels would fill with long fractions.</summary>
    private static float Times(float step, int count)
    {
        // For steps such as 0.001 one division gives the same as decimal numbers, many times faster: whole meshes are snapped.
        var parts = (int)MathF.Round(1 / step);
        if (parts > 0 && 10_000_000 % parts == 0 && 1f / parts == step) return (float)((double)count / parts);
        return MathF.Abs(step) < 1e18f ? (float)(double)((decimal)step * count) : step * count;
    }

    /// <summary>The middle of all points; not a number when there are none.</summary>
    public static Vector3 Average(this Vector3[] points)
    {
        var sum = Vector3.Zero;
        foreach (var point in points) sum += point;
        return sum / points.Length;
    }
}
