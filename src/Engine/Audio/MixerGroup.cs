namespace Rollendra.Engine.Audio;

/// <summary>A group of sounds with a common volume. It is multiplied by the volumes of the parent groups.</summary>
public sealed class MixerGroup(string name, MixerGroup? parent = null)
{
    private const float SilentFrom = -80;

    private float volume;
    private float factor = 1;

    public string Name { get; } = name;
    public MixerGroup? Parent { get; } = parent;

    /// <summary>In decibels; -80 and below is silence.</summary>
    public float Volume
    {
        get => volume;
        set
        {
            volume = value;
            factor = value > SilentFrom ? MathF.Pow(10, value / 20) : 0;
        }
    }

    /// <summary>Volume factor of this group and all its parents.</summary>
    internal float Gain => Parent == null ? factor : factor * Parent.Gain;
}
