using Rollendra.Engine.Audio;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Core;

public static partial class Utils
{
    /// <summary>Plays a sound effect once at a position in the world. Follows the player's volume setting for effects.</summary>
    public static AudioSource PlayEffect(AudioClip clip, Vector3 pos, float volume = 1) =>
        PlayClipAtPoint3D(clip, pos, volume, SoundManager.Instance?.EffectsGroup);

    /// <summary>Adds a source for a sound that an object makes often. It moves with the object and can be played again and again.</summary>
    /// <param name="near">Up to this distance the sound has its full volume.</param>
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

    /// <summary>Makes the source follow the player's volume setting for effects.</summary>
    public static void RouteToEffects(this AudioSource source)
    {
        if (SoundManager.Instance == null) EngineLog.Warning("No Sound Manager in the scene.");
        else source.Group = SoundManager.Instance.EffectsGroup;
    }

    /// <summary>Plays a sound that is equally loud everywhere. Unless it loops, its object is destroyed at the end of the sound.</summary>
    public static AudioSource PlayClipAtPoint(
        AudioClip clip, Vector3 pos, float volume = 1, MixerGroup? audioMixerGroup = null, float pitch = 1, bool loop = false) =>
        AudioSource.PlayAt(clip, pos, volume, audioMixerGroup, pitch, loop, spatialBlend: 0);

    /// <summary>Plays a sound at a position in the world, optionally after a delay in seconds.</summary>
    public static AudioSource PlayClipAtPoint3D(
        AudioClip clip, Vector3 pos, float volume = 1, MixerGroup? audioMixerGroup = null, float pitch = 1, bool loop = false,
        float min = 1, float max = 500, float delay = 0) =>
        AudioSource.PlayAt(clip, pos, volume, audioMixerGroup, pitch, loop, spatialBlend: 1, min, max, delay);
}
