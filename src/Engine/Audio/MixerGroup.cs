namespace Rollendra.Engine.Audio;

/// <summary>A group of the mixer: what passes through it is made louder or softer together, and then goes on to its parent.</summary>
public sealed class MixerGroup(string name, MixerGroup? parent = null)
{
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
            factor = value > -80 ? MathF.Pow(10, value / 20) : 0;
        }
    }

    /// <summary>What is left of a sound behind this group and all above it.</summary>
    internal float Gain => Parent == null ? factor : factor * Parent.Gain;
}
