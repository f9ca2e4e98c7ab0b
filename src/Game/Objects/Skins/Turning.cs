namespace Rollendra.Game.Objects;

/// <summary>Turns its object about its own upright axis, all the time.</summary>
public sealed class Turning : Component
{
    public float degreesPerSecond = 90;

    protected override void Update() => Transform.LocalRotation *= Quaternion.AngleAxis(degreesPerSecond * Clock.Delta, Vector3.Up);
}
