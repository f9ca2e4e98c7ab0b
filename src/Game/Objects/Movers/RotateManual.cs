namespace Rollendra.Game.Objects;

/// <summary>Turns its block as far as its value says.</summary>
public sealed class RotateManual : ManualMover
{
    private Vector3 initialRotation;

    protected override void RememberStart() => initialRotation = Transform.LocalEulerAngles;

    protected override void Apply(float fraction) => Transform.LocalEulerAngles = initialRotation + fraction * Distance;
}
