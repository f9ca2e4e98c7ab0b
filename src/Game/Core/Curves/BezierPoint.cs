namespace Rollendra.Game.Core;

/// <summary>A point that a curve passes through, with two handles that bend the curve on either side of it.</summary>
/// <param name="Handle1">Offset from the position to the previous control point.</param>
/// <param name="Handle2">Offset from the position to the next control point.</param>
/// <param name="NormalRotation">Roll around the direction of the curve, in degrees.</param>
/// <param name="HandleType">Tells editors how to move the two handles together. Has no effect on the curve itself.</param>
public record struct BezierPoint(
    Vector3 Position,
    Vector3 Handle1 = default,
    Vector3 Handle2 = default,
    float NormalRotation = 0,
    BezierPoint.HandleTypeEnum HandleType = BezierPoint.HandleTypeEnum.Connected)
{
    /// <summary>Levels store the names of these members.</summary>
    public enum HandleTypeEnum { Connected, Broken, None }

    public Vector3 Position = Position;
    public Vector3 Handle1 = Handle1;
    public Vector3 Handle2 = Handle2;
    public float NormalRotation = NormalRotation;
    public HandleTypeEnum HandleType = HandleType;

    /// <summary>Returns the point for the reversed curve. The roll is relative to the curve's direction, so its sign changes.</summary>
    public readonly BezierPoint Backwards()
    {
        // Not -NormalRotation, which would turn 0 into -0.
        var roll = 0 - NormalRotation;
        return this with { Handle1 = Handle2, Handle2 = Handle1, NormalRotation = roll };
    }

    /// <summary>Scales the position and the handles. Like the operators below, resets the roll and the handle type.</summary>
    public static BezierPoint operator *(BezierPoint point, Vector3 scale) =>
        new(point.Position.Multiply(scale), point.Handle1.Multiply(scale), point.Handle2.Multiply(scale));

    public static BezierPoint operator *(Vector3 scale, BezierPoint point) => point * scale;

    public static BezierPoint operator *(BezierPoint point, float scale) =>
        new(point.Position * scale, point.Handle1 * scale, point.Handle2 * scale);

    public static BezierPoint operator *(float scale, BezierPoint point) => point * scale;
}
