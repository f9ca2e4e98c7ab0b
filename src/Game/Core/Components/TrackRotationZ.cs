namespace Rollendra.Game.Core;

/// <summary>
/// Tracks the z angle of its object without a jump at 0: when the object turns back beyond 0, the angle becomes -5 instead of 355. After a
/// full turn in either direction, the angle restarts at 0.
/// </summary>
public sealed class TrackRotationZ : Component
{
    /// <summary>Between -360 and 360 degrees.</summary>
    public float z;

    /// <summary>Value of z in the previous frame. Null in the first frame, in which z isn't updated.</summary>
    private float? lastRot;

    protected override void Update()
    {
        var angle = Transform.LocalEulerAngles.z;
        var sameAngleBelowZero = (angle - 360) % 360;
        if (lastRot != null) z = MathF.Abs(angle - z) < MathF.Abs(sameAngleBelowZero - z) ? angle : sameAngleBelowZero;
        lastRot = z;
    }
}
