using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Audio;

/// <summary>A sound in memory.</summary>
public sealed class AudioClip : EngineObject
{
    public AudioClip(string name, float[] samples, int channels, int frequency) =>
        (Name, Samples, Channels, Frequency) = (name, samples, channels, frequency);

    /// <summary>From -1 to 1, the channels in turn.</summary>
    public float[] Samples { get; }
    public int Channels { get; }
    public int Frequency { get; }

    /// <summary>In seconds.</summary>
    public float Length => Samples.Length / (float)Channels / Frequency;
}

/// <summary>A group of the mixer: what passes through it is made louder or softer together, and then goes on to its parent.</summary>
public sealed class MixerGroup(string name, MixerGroup? parent = null)
{
    public string Name { get; } = name;
    public MixerGroup? Parent { get; } = parent;

    /// <summary>In decibels; -80 and below is silence.</summary>
    public float Volume { get; set; }
}

/// <summary>Where the world is heard from. There is one at a time.</summary>
public sealed class AudioListener : Component;

/// <summary>Plays a clip, everywhere the same or from where its object stands.</summary>
public sealed class AudioSource : Component
{
    public AudioClip? Clip;
    public MixerGroup? Group;
    public bool Loop;
    public bool PlayOnAwake;
    public float Volume = 1;
    public float Pitch = 1;

    /// <summary>0 plays everywhere the same, 1 from the object's place.</summary>
    public float SpatialBlend;
    public float MinDistance = 1;
    public float MaxDistance = 500;

    /// <summary>In hertz: higher sounds are damped. None by default.</summary>
    public float LowPass = 22000;

    public bool IsPlaying => false;

    /// <summary>In seconds from the clip's beginning.</summary>
    public float Time { get; set; }

    public void Play() { }
    public void Pause() { }
    public void Stop() { }

    /// <summary>Plays a clip once beside the source's own.</summary>
    public void PlayOneShot(AudioClip clip, float volume = 1) { }
}
