using Rollendra.Engine.Audio;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Core;

public static partial class Utils
{
    /// <summary>Plays a sound effect once at a world position, with the volume from the user's settings.</summary>
    public static AudioSource PlayEffect(AudioClip clip, Vector3 pos, float volume = 1) =>
        PlayClipAtPoint3D(clip, pos, volume, SoundManager.Instance?.EffectsGroup);

    /// <summary>Adds an audio source to an object, for a sound that is played repeatedly.</summary>
    /// <param name="near">Distance up to which the sound has its full volume.</param>
    public static AudioSource AddEffectSource(this SceneObject owner, AudioClip? clip, float volume = 1, float near = 1)
    {
        var source = owner.AddComponent<AudioSource>();
        source.Clip = clip;
        source.Volume = volume;
        source.SpatialBlend = 1;
        source.MinDistance = near;
        source.Group = SoundManager.Instance?.EffectsGroup;
        return source;
    }

    /// <summary>Applies the user's volume setting for sound effects to the source.</summary>
    public static void RouteToEffects(this AudioSource source)
    {
        if (SoundManager.Instance == null) EngineLog.Warning("No Sound Manager in the scene.");
        else source.Group = SoundManager.Instance.EffectsGroup;
    }

    /// <summary>Plays a sound with the same volume everywhere. Unless it loops, its object is destroyed at the end of the sound.</summary>
    public static AudioSource PlayClipAtPoint(
        AudioClip clip, Vector3 pos, float volume = 1, MixerGroup? audioMixerGroup = null, float pitch = 1, bool loop = false) =>
        AudioSource.PlayAt(clip, pos, volume, audioMixerGroup, pitch, loop, spatialBlend: 0);

    /// <summary>Plays a sound at a world position, optionally after a delay in seconds.</summary>
    public static AudioSource PlayClipAtPoint3D(
        AudioClip clip, Vector3 pos, float volume = 1, MixerGroup? audioMixerGroup = null, float pitch = 1, bool loop = false,
        float min = 1, float max = 500, float delay = 0) =>
        AudioSource.PlayAt(clip, pos, volume, audioMixerGroup, pitch, loop, spatialBlend: 1, min, max, delay);
}
