namespace Rollendra.Game.Objects;

/// <summary>Where a moved block should be: several tweens, one for each axis, write to it.</summary>
public sealed class TranslateData : Component
{
    public Vector3 value;
    private MovingGround? ground;

    /// <summary>The ground on which the value is measured. It is fixed when a mover first starts.</summary>
    public MovingGround Ground => ground ??= MovingGround.Of(Transform);

    /// <summary>Fixes the <see cref="Ground"/> now. Call this before the block gets another parent.</summary>
    public void KeepGround() => _ = Ground;
}
