using Rollendra.Engine.Audio;
using Rollendra.Game.Blocks;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Scripting.Nodes;

/// <summary>Plays the clip of an audio source from the beginning.</summary>
public sealed class PlayAudio : NodeBase
{
    [Input] public AudioSource? source;

    public override void Run()
    {
        SpendSteps(ScriptLimits.HeavyWorkSteps);
        Require(source).Play();
    }
}

public sealed class SetClip : NodeBase
{
    [Input] public AudioSource? source;
    [Input] public AudioClip? clip;

    public override void Run() => Require(source).Clip = clip;
}

public sealed class SetLoop : NodeBase
{
    [Input] public AudioSource? source;
    [Input] public bool loop;

    public override void Run() => Require(source).Loop = loop;
}

public sealed class SetMute : NodeBase
{
    [Input] public AudioSource? source;
    [Input] public bool mute;

    public override void Run() => Require(source).Mute = mute;
}

/// <summary>Sets the playback speed. 1 is normal, and 2 is twice as fast and an octave higher.</summary>
public sealed class SetPitch : NodeBase
{
    [Input] public AudioSource? source;
    [Input] public float pitch;

    public override void Run() => Require(source).Pitch = pitch;
}

/// <summary>Sets the volume, from 0 to 1.</summary>
public sealed class SetVolume : NodeBase
{
    [Input] public AudioSource? source;
    [Input] public float volume;

    public override void Run() => Require(source).Volume = volume;
}

/// <summary>Cross-fades the music to a clip. Without a clip, the game's default theme returns.</summary>
public sealed class ChangeTheme : NodeBase
{
    [Input] public AudioClip? theme;

    public override void Run()
    {
        SpendSteps(ScriptLimits.HeavyWorkSteps);
        Require(SoundManager.Instance).ChangeTheme(theme, useDefault: true);
    }
}

/// <summary>Loads a sound from the level's folder. Only the node that uses the sound waits for it, not the rest of the path.</summary>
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

    /// <summary>Loads the sound, then continues the script.</summary>
    private async Task Load(string? file, NodeRunToken token)
    {
        // Yield even if the sound is already cached, so that nodes always run in the same order.
        await Task.Yield();
        try
        {
            var storage = Require(Require(context).AudioStorage, nameof(GraphContext.AudioStorage));
            var loading = storage.Read(Require(file, nameof(path)));
            var loaded = loading is null ? null : await loading;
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
