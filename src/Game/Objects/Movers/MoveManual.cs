namespace Rollendra.Game.Objects;

/// <summary>Shifts its block as far as its value says.</summary>
public sealed class MoveManual : ManualMover
{
    private Vector3 initialPosition;

    protected override void RememberStart() => initialPosition = Transform.LocalPosition;

    protected override void Apply(float fraction) => Transform.LocalPosition = initialPosition + fraction * Distance;
}
