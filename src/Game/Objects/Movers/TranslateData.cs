namespace Rollendra.Game.Objects;

/// <summary>The position of a moving block. Several tweens write to it, each to a single axis.</summary>
public sealed class TranslateData : Component
{
    public Vector3 value;
    private MovingGround? ground;

    /// <summary>The space of <see cref="value"/>. Created on first use, from the parent that the block has then.</summary>
    public MovingGround Ground => ground ??= MovingGround.Of(Transform);

    /// <summary>Creates <see cref="Ground"/> if necessary. Must be called before the block gets another parent.</summary>
    public void CreateGround() => _ = Ground;
}
