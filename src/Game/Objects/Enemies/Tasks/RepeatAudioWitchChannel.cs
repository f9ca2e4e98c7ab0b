using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphs;

namespace Rollendra.Game.Objects;

/// <summary>Repeats a sound at the agent's position for as long as the state lasts.</summary>
public sealed class RepeatAudioWitchChannel : ActionTask
{
    private const float FullyHeardWithin = 5;

    public required Parameter<AudioClip> audioClip;
    public required Parameter<MixerGroup?> audioMixerGroup;
    public Parameter<float> volume = 1;
    public Parameter<float> repeatTime = 1;

    /// <summary>How many times as often the sound repeats: 2 halves the repeat time.</summary>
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

    /// <summary>Plays the sound again whenever the interval is over.</summary>
    protected override void OnUpdate()
    {
        var interval = repeatTime.Value / multiplayer.Value;
        var isDue = ElapsedTime / interval + 1 > played;
        if (isDue)
        {
            source.Stop();
            source.Play();
            played++;
        }

        source.Transform.Position = Transform.Position;
    }

    protected override void OnStop() => EngineObject.DestroyLater(source.SceneObject);
}
