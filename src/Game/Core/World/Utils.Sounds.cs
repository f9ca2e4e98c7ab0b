using Rollendra.Engine.Audio;

namespace Rollendra.Game.Core;

public static partial class Utils
{
    /// <summary>Plays a sound that is as loud everywhere. Unless it loops, its object goes when it is over.</summary>
    public static AudioSource PlayClipAtPoint(
        AudioClip clip, Vector3 pos, float volume = 1, MixerGroup? audioMixerGroup = null, float pitch = 1, bool loop = false)
    {
        var source = MakeSource(clip, pos, volume, audioMixerGroup, pitch, loop, 0);
        source.Play();
        return source;
    }

    /// <summary>Plays a sound from its place in the world, after a delay in seconds if wanted.</summary>
    public static AudioSource PlayClipAtPoint3D(
        AudioClip clip, Vector3 pos, float volume = 1, MixerGroup? audioMixerGroup = null, float pitch = 1, bool loop = false,
        float min = 1, float max = 500, float delay = 0)
    {
        var source = MakeSource(clip, pos, volume, audioMixerGroup, pitch, loop, delay);
        (source.SpatialBlend, source.MinDistance, source.MaxDistance) = (1, min, max);
        if (delay == 0) source.Play();
        else source.After(Wait.Seconds(delay), source.Play);
        return source;
    }

    private static AudioSource MakeSource(AudioClip clip, Vector3 pos, float volume, MixerGroup? group, float pitch, bool loop, float delay)
    {
        var made = new SceneObject("Play One Shot") { Transform = { Position = pos } };
        var source = made.AddComponent<AudioSource>();
        (source.Clip, source.Loop, source.Pitch, source.Volume, source.Group) = (clip, loop, pitch, volume, group);

        // A low pitch plays longer than the clip.
        if (!loop) EngineObject.DestroyLater(made, clip.Length / Math.Clamp(pitch, 0.1f, 1) + delay);
        return source;
    }
}
