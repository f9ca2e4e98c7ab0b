using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphs;

namespace Rollendra.Game.Objects;

/// <summary>Repeats a sound at the agent's position until the state ends.</summary>
public sealed class RepeatAudioWitchChannel : ActionTask
{
    private const float FullyHeardWithin = 5;

    public required Parameter<AudioClip> audioClip;
    public required Parameter<MixerGroup?> audioMixerGroup;
    public Parameter<float> volume = 1;
    public Parameter<float> repeatTime = 1;

    /// <summary>Multiplier for how often the sound repeats: 2 halves the repeat time.</summary>
    public Parameter<float> multiplayer = 1;

    private AudioSource source = null!;
    private int played;

    protected override void OnExecute()
    {
        source = new SceneObject("Repeat audio").AddComponent<AudioSource>();
        source.Transform.Position = Transform.Position;
        source.Clip = audioClip.Value;
        source.Group = audioMixerGroup.Value;
        source.Volume = volume.Value;
        source.SpatialBlend = 1;
        source.MinDistance = FullyHeardWithin;
        source.Play();
        played = 0;
    }

    /// <summary>Plays the sound again after each interval.</summary>
    protected override void OnUpdate()
    {
        // This restarts the sound in the first two frames, and then after each interval.
        var interval = repeatTime.Value / multiplayer.Value;
        var intervalsElapsed = ElapsedTime / interval;
        if (played < intervalsElapsed + 1)
        {
            source.Stop();
            source.Play();
            played++;
        }

        source.Transform.Position = Transform.Position;
    }

    protected override void OnStop() => EngineObject.DestroyLater(source.SceneObject);
}
