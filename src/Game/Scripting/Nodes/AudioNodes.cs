using Rollendra.Engine.Audio;
using Rollendra.Game.Blocks;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Scripting.Nodes;

/// <summary>Plays the clip of an audio source from its beginning.</summary>
public sealed class PlayAudio : NodeBase
{
    [Input] public AudioSource? source;

    public override void Run()
    {
        SpendSteps(ScriptLimits.HeavyWorkSteps);
        Require(source).Play();
    }
}

/// <summary>Gives an audio source the sound that it is to play.</summary>
public sealed class SetClip : NodeBase
{
    [Input] public AudioSource? source;
    [Input] public AudioClip? clip;

    public override void Run() => Require(source).Clip = clip;
}

/// <summary>Sets whether an audio source begins again when its clip ends.</summary>
public sealed class SetLoop : NodeBase
{
    [Input] public AudioSource? source;
    [Input] public bool loop;

    public override void Run() => Require(source).Loop = loop;
}

/// <summary>Silences an audio source, or lets it be heard again.</summary>
public sealed class SetMute : NodeBase
{
    [Input] public AudioSource? source;
    [Input] public bool mute;

    public override void Run() => Require(source).Mute = mute;
}

/// <summary>Sets how fast an audio source plays: 1 is normal, 2 twice as fast and an octave higher.</summary>
public sealed class SetPitch : NodeBase
{
    [Input] public AudioSource? source;
    [Input] public float pitch;

    public override void Run() => Require(source).Pitch = pitch;
}

/// <summary>Sets how loud an audio source is, from 0 to 1.</summary>
public sealed class SetVolume : NodeBase
{
    [Input] public AudioSource? source;
    [Input] public float volume;

    public override void Run() => Require(source).Volume = volume;
}

/// <summary>Fades the music over to a clip; without one, back to the game's own theme.</summary>
public sealed class ChangeTheme : NodeBase
{
    [Input] public AudioClip? theme;

    public override void Run()
    {
        SpendSteps(ScriptLimits.HeavyWorkSteps);
        Require(SoundManager.Instance).ChangeTheme(theme, useDefault: true);
    }
}

/// <summary>Loads a sound from the level's folder. The step that uses the sound waits for it, but the steps after that one don't.</summary>
public sealed class LoadAudioClip : CommonNodeBase
{
    [Context] public GraphContext? context;
    [Input(AttributeModifier.ResourceAudio)] public string? path;
    [Output] public AudioClip? clip;

    public override void Run(NodeRunToken token)
    {
        SpendSteps(ScriptLimits.HeavyWorkSteps);
        Load(path, token).Forget();
    }

    /// <summary>Reads the sound, and then lets the script go on.</summary>
    private async Task Load(string? file, NodeRunToken token)
    {
        // Waits even if the sound is already loaded, so that a script's steps always run in the same order.
        await Task.Yield();
        try
        {
            var storage = Require(Require(context).AudioStorage, nameof(GraphContext.AudioStorage));
            var reading = storage.Read(Require(file, nameof(path)));
            var loaded = reading is null ? null : await reading;
            clip = loaded ?? throw new FileNotFoundException($"Cannot load resource at path: {file}");
        }
        catch (Exception error)
        {
            token.Fail(error);
            return;
        }

        token.Complete();
    }
}
