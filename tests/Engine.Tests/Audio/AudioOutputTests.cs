/*
 * Checks the output with SDL's dummy driver, which needs no sound hardware. A test selects the
 * driver before it opens the output, and Dispose undoes both.
 */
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
        // The output is closed before its subsystem is shut down. Resetting the hint keeps the
        // chosen driver from later tests.
        AudioOutput.Close();
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        SDL_ResetHint(SDL_HINT_AUDIO_DRIVER);
        host.Dispose();
    }

    /// <summary>
    /// The override priority makes the name win over a driver set in the environment.
    /// </summary>
    private static void SetDriver(string name) =>
        SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, name, SDL_HintPriority.SDL_HINT_OVERRIDE);

    [Fact]
    public void No_device_is_needed_and_one_that_is_connected_later_is_used()
    {
        // No driver has this name, so Open must fail quietly and leave the output closed.
        SetDriver("nothing of the kind");
        AudioOutput.Open();
        Assert.False(AudioOutput.IsOpen);

        SetDriver("dummy");
        AudioOutput.Handle(new SDL_Event { adevice = { type = SDL_EventType.SDL_EVENT_AUDIO_DEVICE_ADDED } });
        Assert.True(AudioOutput.IsOpen);
    }

    [Fact]
    public void A_device_plays_a_clip_to_its_end()
    {
        SetDriver("dummy");
        AudioOutput.Open();
        var source = new SceneObject("Source").AddComponent<AudioSource>();
        source.Clip = AudioFiles.Load(Path.Combine(AppContext.BaseDirectory, "Audio", "tone.ogg"));
        source.Play();

        var watch = Stopwatch.StartNew();
        // The time limit ends the test if the device never finishes the clip.
        while (Mixer.Count > 0 && watch.Elapsed.TotalSeconds < 10)
        {
            Thread.Sleep(20);
            host.Step();
        }

        // The clip lasts a second.
        Assert.Equal(0, Mixer.Count);
        // Ending much sooner would mean that the clip was dropped instead of played.
        Assert.True(watch.Elapsed.TotalSeconds > 0.8);
    }
}
