namespace Rollendra.Game.Objects;

/// <summary>Rotates its object continuously about its local y axis.</summary>
public sealed class Turning : Component
{
    public float degreesPerSecond = 90;

    protected override void Update() => Transform.LocalRotation *= Quaternion.AngleAxis(degreesPerSecond * Clock.Delta, Vector3.Up);
}
