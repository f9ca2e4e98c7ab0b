using System.Diagnostics;
using Rollendra.Engine.App;
using Rollendra.Engine.Audio;
using Rollendra.Engine.Scene;
using SDL;
using Xunit;
using static SDL.SDL3;

namespace Rollendra.Engine.Tests.Audio;

public sealed class AudioOutputTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose()
    {
        AudioOutput.Close();
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        SDL_ResetHint(SDL_HINT_AUDIO_DRIVER);
        host.Dispose();
    }

    [Fact]
    public void A_missing_device_is_no_error_and_one_that_comes_later_is_used()
    {
        SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "nothing of the kind", SDL_HintPriority.SDL_HINT_OVERRIDE);
        AudioOutput.Open();
        Assert.False(AudioOutput.IsOpen);

        SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "dummy", SDL_HintPriority.SDL_HINT_OVERRIDE);
        AudioOutput.Handle(new SDL_Event { adevice = { type = SDL_EventType.SDL_EVENT_AUDIO_DEVICE_ADDED } });
        Assert.True(AudioOutput.IsOpen);
    }

    [Fact]
    public void A_device_reads_a_clip_to_its_end()
    {
        SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "dummy", SDL_HintPriority.SDL_HINT_OVERRIDE);
        AudioOutput.Open();
        var source = new SceneObject("Source").AddComponent<AudioSource>();
        source.Clip = AudioFiles.Load(Path.Combine(AppContext.BaseDirectory, "Audio", "tone.ogg"));
        source.Play();

        var watch = Stopwatch.StartNew();
        while (Mixer.Count > 0 && watch.Elapsed.TotalSeconds < 10)
        {
            Thread.Sleep(20);
            host.Step();
        }

        Assert.Equal(0, Mixer.Count);
        Assert.True(watch.Elapsed.TotalSeconds > 0.8);
    }
}
