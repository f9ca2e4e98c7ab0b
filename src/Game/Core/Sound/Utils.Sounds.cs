using Rollendra.Engine.Audio;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Core;

public static partial class Utils
{
    /// <summary>Plays a sound of the game's world once, from its place, as loud as the player set effects.</summary>
    public static AudioSource PlayEffect(AudioClip clip, Vector3 pos, float volume = 1) =>
        PlayClipAtPoint3D(clip, pos, volume, SoundManager.Instance?.EffectsGroup);

    /// <summary>For a sound that an object makes again and again: it goes with the object and needs no new one each time.</summary>
    /// <param name="near">Up to this distance it has its full volume.</param>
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

    /// <summary>Lets the player's volume for effects rule a lasting source.</summary>
    public static void RouteToEffects(this AudioSource source)
    {
        if (SoundManager.Instance == null) EngineLog.Warning("No Sound Manager in the scene.");
        else source.Group = SoundManager.Instance.EffectsGroup;
    }

    /// <summary>Plays a sound that is as loud everywhere. Unless it loops, its object goes when it is over.</summary>
    public static AudioSource PlayClipAtPoint(
        AudioClip clip, Vector3 pos, float volume = 1, MixerGroup? audioMixerGroup = null, float pitch = 1, bool loop = false) =>
        AudioSource.PlayAt(clip, pos, volume, audioMixerGroup, pitch, loop, spatialBlend: 0);

    /// <summary>Plays a sound from its place in the world, after a delay in seconds if wanted.</summary>
    public static AudioSource PlayClipAtPoint3D(
        AudioClip clip, Vector3 pos, float volume = 1, MixerGroup? audioMixerGroup = null, float pitch = 1, bool loop = false,
        float min = 1, float max = 500, float delay = 0) =>
        AudioSource.PlayAt(clip, pos, volume, audioMixerGroup, pitch, loop, spatialBlend: 1, min, max, delay);
}
