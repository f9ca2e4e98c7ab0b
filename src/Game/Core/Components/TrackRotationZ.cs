namespace Rollendra.Game.Core;

/// <summary>
/// Tracks its object's angle about z without a jump at 0: 5 degrees are followed by -5, not by 355. At 360 and -360 the angle starts
/// again at 0.
/// </summary>
public sealed class TrackRotationZ : Component
{
    /// <summary>Between -360 and 360 degrees.</summary>
    public float z;

    /// <summary>Null until the first frame, which leaves z as it is.</summary>
    private float? lastRot;

    protected override void Update()
    {
        var angle = Transform.LocalEulerAngles.z;
        var sameAngleBelowZero = (angle - 360) % 360;
        if (lastRot != null) z = MathF.Abs(angle - z) < MathF.Abs(sameAngleBelowZero - z) ? angle : sameAngleBelowZero;
        lastRot = z;
    }
}
