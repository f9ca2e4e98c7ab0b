/*
 * Runs a SoundManager in a host without a screen and compares what its audio sources and groups do
 * after given times. Music is read from the source on the manager's first child, clicks from the
 * sources on the manager's own object. Waits are mostly multiples of the manager's own durations,
 * so the tests still fit if those are changed.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Audio;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Shell;

public sealed class SoundManagerTests : IDisposable
{
    /// <summary>
    /// Fields are initialised in the order of the text, so the host exists before the scene object
    /// below is created.
    /// </summary>
    private readonly HeadlessHost host = new();
    private readonly SoundManager manager = new SceneObject("Sound").AddComponent<SoundManager>();
    private readonly AudioSource theme;

    public SoundManagerTests() => theme = manager.Transform.GetChild(0).GetComponent<AudioSource>()!;

    public void Dispose() => host.Dispose();

    /// <summary>Plays for a little longer than an animation that lasts for the given time.</summary>
    private void Wait(float seconds) => host.Step(seconds + 0.04f);

    [Fact]
    public void The_music_begins_after_a_silence_and_goes_on_when_the_same_is_asked_for_again()
    {
        manager.ChangeTheme(null, useDefault: true);
        // Halfway through the first duration there is still silence. The song is only checked
        // after two durations in all.
        host.Step(manager.changeTransitionDuration / 2);
        Assert.False(theme.IsPlaying);
        Wait(manager.changeTransitionDuration * 1.5f);
        Assert.Equal((manager.Theme, manager.Vol), (theme.Clip, theme.Volume));

        var before = theme.Time;
        manager.ChangeTheme(null, useDefault: true);
        Wait(2);
        // The song's position moved on by nearly the full two seconds, so the second request
        // neither restarted nor interrupted it.
        Assert.True(theme.Time > before + 1.9f);
    }

    [Fact]
    public void Without_a_clip_and_a_default_the_music_fades_out_until_it_is_wanted_again()
    {
        manager.ChangeTheme(Sounds.Find("storm-night"), useDefault: true);
        Wait(2 * manager.changeTransitionDuration);
        manager.ChangeTheme(null, useDefault: false);
        Wait(2 * manager.changeTransitionDuration);
        Assert.False(theme.IsPlaying);
        manager.ChangeTheme(null, useDefault: true);
        Wait(2 * manager.changeTransitionDuration);
        Assert.Same(manager.Theme, theme.Clip);
        Assert.True(theme.IsPlaying);
    }

    [Fact]
    public void If_the_music_changes_again_during_a_fade_out_only_the_last_song_begins()
    {
        manager.ChangeTheme(Sounds.Find("storm-night"), useDefault: true);
        // The second request comes halfway through the first transition, so storm-night must give
        // way to the default theme.
        host.Step(manager.changeTransitionDuration / 2);
        manager.ChangeTheme(null, useDefault: true);
        Wait(2 * manager.changeTransitionDuration);
        Assert.Equal((manager.Theme, manager.Vol), (theme.Clip, theme.Volume));

        // 2.5 durations have passed, and the song began after the first one, when the old one had faded out.
        Assert.Equal(1.5f * manager.changeTransitionDuration, theme.Time, 0.1f);
    }

    [Fact]
    public void Muting_muffles_the_music_even_while_the_game_is_paused_and_can_turn_round_halfway()
    {
        const float openFilter = 22000; // hertz, too high to be heard
        // The host goes on stepping at a scale of 0, so the fade passes only if it doesn't depend
        // on the game's clock.
        Clock.Scale = 0;
        manager.Muted = true;
        host.Step(manager.fadeTransitionDuration / 2);
        var half = theme.LowPass;
        // Strictly between both ends, which proves a gradual change and not a jump.
        Assert.InRange(half, manager.CutoutFreq + 1, openFilter - 1);
        manager.Muted = false;
        // Half a duration is enough for the way back, because the fade turns round where it is and
        // not at its end.
        Wait(manager.fadeTransitionDuration / 2);
        Assert.Equal((openFilter, 1), (theme.LowPass, manager.FadeAudioVolume));

        // Muting multiplies the volume by itself.
        manager.Muted = true;
        Wait(manager.fadeTransitionDuration);
        Assert.Equal(manager.CutoutFreq, theme.LowPass, 0.1f);
        Assert.Equal(manager.Vol * manager.Vol, theme.Volume, 1e-4f);
    }

    /// <summary>
    /// The volume is 20 * log10(scale): 0.25 gives -12.04 decibels. The logarithm of 0 has no
    /// finite value, so a stopped clock gives -144.
    /// </summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(0.25f, -12.04f)]
    [InlineData(0, -144)] // silence
    public void Sound_effects_are_softer_when_time_is_slower(float scale, float decibels)
    {
        Clock.Scale = scale;
        host.Step();
        Assert.Equal(decibels, manager.EffectsMuteGroup.Volume, 0.01f);
        // The effects group hangs beneath the one that is turned down, which is how its effects
        // become softer too.
        Assert.Same(manager.EffectsMuteGroup, manager.EffectsGroup.Parent);
    }

    /// <summary>
    /// Five events share three clips: a key in an input sounds like a button, and a slider like a
    /// switch.
    /// </summary>
    [Theory]
    [InlineData("button", "button")]
    [InlineData("inputkey", "button")]
    [InlineData("toggle", "toggle")]
    [InlineData("switch", "switch")]
    [InlineData("slider", "switch")]
    public void Clicks_play_the_sound_of_their_event(string eventId, string clip)
    {
        var control = new SceneObject("Control");
        var click = control.AddComponent<Control>();
        var audio = control.AddComponent<ComponentAudio>();
        audio.component = click;
        audio.eventId = eventId;
        // Both fields are set before this step, which gives the component a frame to start
        // listening before the click.
        host.Step();
        click.Click();
        // Exactly one source may play. The theme's source belongs to a child object, so music
        // isn't counted here.
        Assert.Equal([clip],
            manager.SceneObject.Components.OfType<AudioSource>().Where(source => source.IsPlaying).Select(source => source.Clip!.Name));
    }

    /// <summary>
    /// The message is the id itself, so a mistyped event can be found from the error.
    /// </summary>
    [Fact]
    public void An_unknown_event_is_an_error() =>
        Assert.Equal("click", Assert.Throws<InvalidOperationException>(() => manager.ProcessEvent("click")).Message);

    private sealed class Control : Component, IClickable
    {
        public event Action? OnClick;

        public void Click() => OnClick?.Invoke();
    }
}
