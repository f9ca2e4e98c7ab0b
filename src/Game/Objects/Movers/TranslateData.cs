namespace Rollendra.Game.Objects;

/// <summary>Where a moved block should be: several tweens, one for each axis, write to it.</summary>
public sealed class TranslateData : Component
{
    public Vector3 value;
}
