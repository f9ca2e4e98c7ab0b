namespace Rollendra.Game.Objects;

/// <summary>Moves a block by a fraction of its <see cref="ManualMover.Distance"/>.</summary>
public sealed class MoveManual : ManualMover
{
    private Vector3 initialPosition;

    protected override void RememberStart() => initialPosition = Transform.LocalPosition;

    protected override void Apply(float fraction) => Transform.LocalPosition = initialPosition + fraction * Distance;
}
