/*
 * Works on vectors component by component: replaces, reorders, combines and limits their
 * coordinates. Nothing here keeps state or changes its argument; results are returned as new
 * values, so calls can be chained. Many 2D overloads go through the 3D ones with z at 0. The
 * geometry and rounding methods of this class build on these, for example on Normal, ToXy,
 * FloorNegative's counterpart ToInt and the private Clamp, so a change here also affects angles
 * and projections.
 */
namespace Rollendra.Game.Core;

public static partial class VectorExtensions
{
    /// <summary>
    /// The setters return a changed copy. A call whose result is dropped has no effect.
    /// </summary>
    public static Vector3 SetX(this Vector3 vector3, float x) => new(x, vector3.y, vector3.z);
    public static Vector3 SetY(this Vector3 vector3, float y) => new(vector3.x, y, vector3.z);
    public static Vector3 SetZ(this Vector3 vector3, float z) => new(vector3.x, vector3.y, z);
    public static Vector2 SetX(this Vector2 vector2, float x) => new(x, vector2.y);
    public static Vector2 SetY(this Vector2 vector2, float y) => new(vector2.x, y);

    public static Vector3 AddX(this Vector3 vector3, float x) => vector3.SetX(vector3.x + x);
    public static Vector3 AddY(this Vector3 vector3, float y) => vector3.SetY(vector3.y + y);
    public static Vector3 AddZ(this Vector3 vector3, float z) => vector3.SetZ(vector3.z + z);

    /// <summary>
    /// Drops w without dividing by it.
    /// </summary>
    public static Vector3 ToVector3(this Vector4 v) => new(v.x, v.y, v.z);
    public static Vector2 ToVector2(this Vector3 v) => new(v.x, v.y);
    /// <summary>
    /// With z at 0, lengths and dot products stay the same, so 2D vectors can use the 3D methods.
    /// </summary>
    public static Vector3 ToXy(this Vector2 vector) => new(vector.x, vector.y, 0);
    /// <summary>
    /// Shifts the components by one: (1, 2) becomes (0, 1, 2). FromYZ reverses this.
    /// </summary>
    public static Vector3 ToYZ(this Vector2 vector) => new(0, vector.x, vector.y);

    /// <summary>Truncates the components.</summary>
    public static Vector3Int ToInt(this Vector3 vector) => new((int)vector.x, (int)vector.y, (int)vector.z);
    /// <summary>
    /// Rounds towards zero, so -1.5 becomes -1, while Floor would give -2.
    /// </summary>
    public static Vector2Int ToInt(this Vector2 vector) => new((int)vector.x, (int)vector.y);

    public static Vector2 FromXY(this Vector3 vector) => new(vector.x, vector.y);
    public static Vector2 FromYZ(this Vector3 vector) => new(vector.y, vector.z);

    /// <summary>Returns the horizontal position, without the height.</summary>
    public static Vector2 FromXZ(this Vector3 vector) => new(vector.x, vector.z);
    /// <summary>
    /// Here z comes first: (1, 2, 3) becomes (3, 2), whereas FromYZ gives (2, 3).
    /// </summary>
    public static Vector2 FromZY(this Vector3 vector) => new(vector.z, vector.y);

    /// <summary>Converts a horizontal position to a point at height 0.</summary>
    public static Vector3 ToXZ(this Vector2 vector) => new(vector.x, 0, vector.y);

    public static Vector2 Add(this Vector2 v, float f) => new(v.x + f, v.y + f);

    /// <summary>Adds the value to x and y, but not to z.</summary>
    public static Vector3 Add(this Vector3 v, float f) => new(v.x + f, v.y + f, v.z);

    public static Vector2 Subtract(this Vector2 v, float f) => v.Add(-f);
    public static Vector2 Subtract(this Vector2 vectorA, Vector2 vectorB) => vectorA - vectorB;

    /// <summary>Subtracts the value from x and y, but not from z.</summary>
    public static Vector3 Subtract(this Vector3 v, float f) => v.Add(-f);

    /// <summary>
    /// Multiplies x by x, y by y and z by z. For the other products, see Dot and Cross.
    /// </summary>
    public static Vector3 Multiply(this Vector3 vectorA, Vector3 vectorB) => Vector3.Scale(vectorA, vectorB);
    public static Vector2 Multiply(this Vector2 vectorA, Vector2 vectorB) => vectorA * vectorB;
    public static Vector3 Multiply(this Vector3 vectorA, float value) => vectorA * value;
    public static Vector2 Multiply(this Vector2 vectorA, float value) => vectorA * value;

    /// <summary>
    /// These are float divisions, so a zero in vectorB gives infinity or NaN in that component
    /// instead of an exception.
    /// </summary>
    public static Vector3 Divide(this Vector3 vectorA, Vector3 vectorB) =>
        new(vectorA.x / vectorB.x, vectorA.y / vectorB.y, vectorA.z / vectorB.z);
    public static Vector2 Divide(this Vector2 vectorA, Vector2 vectorB) => vectorA / vectorB;

    /// <summary>
    /// Adds signed values, so (3, -3) gives 0. Call Abs first if opposite signs mustn't cancel out.
    /// </summary>
    public static float Sum(this Vector2 vector) => vector.x + vector.y;
    public static float Sum(this Vector3 vector) => vector.x + vector.y + vector.z;

    public static Vector3 Abs(this Vector3 vector) => new(MathF.Abs(vector.x), MathF.Abs(vector.y), MathF.Abs(vector.z));
    public static Vector2 Abs(this Vector2 vector) => new(MathF.Abs(vector.x), MathF.Abs(vector.y));

    public static Vector3 Flip(this Vector3 vector) => vector * -1;

    /// <summary>Returns the vector rotated by 90 degrees counter-clockwise.</summary>
    public static Vector2 Normal(this Vector2 vector) => new(-vector.y, vector.x);

    /// <summary>Keeps only the components for which lockAxis is 1 (instead of 0), and normalizes the result.</summary>
    public static Vector3 LockToAxis(this Vector3 vector, Vector3 lockAxis) => vector.Multiply(lockAxis).Normalized;

    public static Vector3 Min(this Vector3 vectorA, Vector3 vectorB) => Vector3.Min(vectorA, vectorB);
    public static Vector3 Max(this Vector3 vectorA, Vector3 vectorB) => Vector3.Max(vectorA, vectorB);
    /// <summary>
    /// The vectors are implicitly converted to Vector3 and the result back, which drops z again.
    /// </summary>
    public static Vector2 Min(this Vector2 vectorA, Vector2 vectorB) => Vector3.Min(vectorA, vectorB);
    public static Vector2 Max(this Vector2 vectorA, Vector2 vectorB) => Vector3.Max(vectorA, vectorB);

    public static Vector3Int Max(this Vector3Int vectorA, Vector3Int vectorB) =>
        new(Math.Max(vectorA.x, vectorB.x), Math.Max(vectorA.y, vectorB.y), Math.Max(vectorA.z, vectorB.z));

    public static float Min(this Vector2 vector) => vector.x < vector.y ? vector.x : vector.y;
    public static float Max(this Vector2 vector) => vector.x > vector.y ? vector.x : vector.y;
    /// <summary>
    /// Compares x with the smaller one of y and z: (3, 1, 2) is reduced to (3, 1) and then to 1.
    /// </summary>
    public static float Min(this Vector3 vector) => new Vector2(vector.x, vector.FromYZ().Min()).Min();
    public static float Max(this Vector3 vector) => new Vector2(vector.x, vector.FromYZ().Max()).Max();

    /// <summary>Scales the vector to the length <paramref name="max"/> if it's shorter. A zero vector stays zero.</summary>
    public static Vector3 Max(this Vector3 vector, float max)
    {
        var length = vector.Length;
        // Only the length changes, not the direction: (3, 4, 0) has length 5, so a `max` of 10
        // gives about (6, 8, 0), and a `max` of 2 leaves it at length 5, apart from rounding.
        return vector.Normalized * (length > max ? length : max);
    }

    /// <summary>
    /// The lower limit is checked first. If the limits are swapped, such as min 5 and max 1, the
    /// value 3 becomes 5 and the value 7 becomes 1.
    /// </summary>
    public static Vector3 Clamp(this Vector3 vector, float min, float max) =>
        new(Clamp(vector.x, min, max), Clamp(vector.y, min, max), Clamp(vector.z, min, max));

    /// <summary>
    /// Each component has its own limits: (5, 5, 5) between (0, 0, 0) and (1, 9, 3) becomes (1, 5,
    /// 3).
    /// </summary>
    public static Vector3 Clamp(this Vector3 vector, Vector3 min, Vector3 max) =>
        new(Clamp(vector.x, min.x, max.x), Clamp(vector.y, min.y, max.y), Clamp(vector.z, min.z, max.z));

    public static Vector2 Clamp(this Vector2 vector, float min, float max) =>
        new(Clamp(vector.x, min, max), Clamp(vector.y, min, max));

    public static Vector2 Clamp(this Vector2 vector, Vector2 min, Vector2 max) =>
        new(Clamp(vector.x, min.x, max.x), Clamp(vector.y, min.y, max.y));

    /// <summary>
    /// Comparing squares avoids a square root, and vectors within the limit are returned without
    /// any rounding. `max` must not be negative, because squaring it hides the sign.
    /// </summary>
    public static Vector3 ClampMagnitude(this Vector3 vector3, float max) =>
        vector3.LengthSquared > max * max ? vector3.Normalized * max : vector3;

    /// <summary>
    /// Takes whole numbers only as the limit. The added z of 0 doesn't affect the length.
    /// </summary>
    public static Vector2 ClampMagnitude(this Vector2 vector, int value) => vector.ToXy().ClampMagnitude(value);

    /// <summary>Unlike Math.Clamp, doesn't throw if min is larger than max. That happens with limits entered by the user.</summary>
    private static float Clamp(float value, float min, float max) => value < min ? min : value > max ? max : value;

    /// <summary>Returns the average of all points, or NaN if there are none.</summary>
    public static Vector3 Average(this Vector3[] points)
    {
        var sum = Vector3.Zero;
        foreach (var point in points) sum += point;
        // Dividing by a count of 0 gives NaN here, which is why Center checks for an empty array
        // before calling this.
        return sum / points.Length;
    }

    /// <summary>Returns the average of all points, or the origin if there are none.</summary>
    public static Vector3 Center(this IEnumerable<Vector3> points) =>
        points.ToArray() is { Length: > 0 } all ? all.Average() : Vector3.Zero;
}
