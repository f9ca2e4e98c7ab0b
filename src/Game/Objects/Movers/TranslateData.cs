namespace Rollendra.Game.Objects;

/// <summary>Where a moved block should be: several tweens, one for each axis, write to it.</summary>
public sealed class TranslateData : Component
{
    public Vector3 value;
    private MovingGround? ground;

    /// <summary>On which the value is measured, from the first start of a mover on.</summary>
    public MovingGround Ground => ground ??= MovingGround.Of(Transform);

    /// <summary>For whoever is about to hang the block on something else.</summary>
    public void KeepGround() => _ = Ground;
}
