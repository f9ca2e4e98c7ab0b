namespace Rollendra.Game.Objects;

/// <summary>Turns a block by a fraction of its <see cref="ManualMover.Distance"/>, which is in degrees.</summary>
public sealed class RotateManual : ManualMover
{
    private Vector3 initialRotation;

    protected override void RememberStart() => initialRotation = Transform.LocalEulerAngles;

    protected override void Apply(float fraction) => Transform.LocalEulerAngles = initialRotation + fraction * Distance;
}
