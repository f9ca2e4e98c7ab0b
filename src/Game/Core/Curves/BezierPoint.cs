namespace Rollendra.Game.Core;

/// <summary>A point that a curve passes through, with the handles that bend the curve towards its neighbours.</summary>
/// <param name="Handle1">From the position to the control point before it.</param>
/// <param name="Handle2">From the position to the control point after it.</param>
/// <param name="NormalRotation">The roll about the curve's direction, in degrees.</param>
/// <param name="HandleType">How an editor moves the two handles. Has no effect on the curve itself.</param>
public record struct BezierPoint(
    Vector3 Position,
    Vector3 Handle1 = default,
    Vector3 Handle2 = default,
    float NormalRotation = 0,
    BezierPoint.HandleTypeEnum HandleType = BezierPoint.HandleTypeEnum.Connected)
{
    /// <summary>The names are stored in levels.</summary>
    public enum HandleTypeEnum { Connected, Broken, None }

    public Vector3 Position = Position;
    public Vector3 Handle1 = Handle1;
    public Vector3 Handle2 = Handle2;
    public float NormalRotation = NormalRotation;
    public HandleTypeEnum HandleType = HandleType;

    /// <summary>The point for the curve in the opposite direction. The roll is relative to the direction, so its sign changes.</summary>
    public readonly BezierPoint Backwards()
    {
        // Not just -NormalRotation, which would make -0 of 0.
        var roll = 0 - NormalRotation;
        return this with { Handle1 = Handle2, Handle2 = Handle1, NormalRotation = roll };
    }

    /// <summary>Scales position and handles. Like all these operators, resets the roll and the handle type to their defaults.</summary>
    public static BezierPoint operator *(BezierPoint point, Vector3 scale) =>
        new(point.Position.Multiply(scale), point.Handle1.Multiply(scale), point.Handle2.Multiply(scale));

    public static BezierPoint operator *(Vector3 scale, BezierPoint point) => point * scale;

    public static BezierPoint operator *(BezierPoint point, float scale) =>
        new(point.Position * scale, point.Handle1 * scale, point.Handle2 * scale);

    public static BezierPoint operator *(float scale, BezierPoint point) => point * scale;
}
