namespace Rollendra.Game.Core;

/// <summary>
/// Keeps its object's angle about z from jumping where a full turn begins anew: 350 goes on to 355 and then to 5, -5 to -10.
/// </summary>
public sealed class TrackRotationZ : Component
{
    /// <summary>Between -360 and 360 degrees.</summary>
    public float z;
    private float? lastRot;

    protected override void Update()
    {
        var angle = Transform.LocalEulerAngles.z;
        var below = (angle - 360) % 360;
        if (lastRot != null) z = MathF.Abs(angle - z) < MathF.Abs(below - z) ? angle : below;
        lastRot = z;
    }
}
