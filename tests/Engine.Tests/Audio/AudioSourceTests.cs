/*
 * Checks sources and the mixer without a sound device. host.Step advances the engine, and
 * Mixer.Mix takes samples as a device would, with left and right alternating in the buffer. Where
 * a new position, blend or group volume must reach the mixer, the test steps the host before it
 * measures. xUnit creates an instance with its own host for each test and disposes it afterwards.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Audio;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Audio;

public sealed class AudioSourceTests : IDisposable
{
    /// <summary>The root mean square of a sine wave whose amplitude is 0.5.</summary>
    private const float ToneLoudness = 0.3535f;
    private readonly HeadlessHost host = new();

    /// <summary>Its samples differ by up to 0.029. Larger jumps are heard as clicks.</summary>
    private readonly AudioClip clip = new("second", Tone(440, 1), 1, Mixer.Frequency);

    public void Dispose() => host.Dispose();

    /// <summary>
    /// A whole number of cycles, such as 440 in one second, ends where it began, so the clip can
    /// loop without a jump.
    /// </summary>
    private static float[] Tone(float frequency, float seconds, float amplitude = 0.5f) =>
        [.. Enumerable.Range(0, (int)(seconds * Mixer.Frequency))
            .Select(i => amplitude * MathF.Sin(i * frequency * MathF.Tau / Mixer.Frequency))];

    private AudioSource AddSource(Vector3 position = default)
    {
        var source = new SceneObject("Source").AddComponent<AudioSource>();
        source.Transform.Position = position;
        source.Clip = clip;
        return source;
    }

    private static void AddListener(Vector3 position = default) =>
        new SceneObject("Listener").AddComponent<AudioListener>().Transform.Position = position;

    /// <summary>Plays 0.1 s. Returns the root mean square at each ear for the second half, because volumes still fade before.</summary>
    private static (float Left, float Right) MeasureLoudness()
    {
        // Holds a twentieth of a second, with two values per frame. The second call reuses the
        // buffer, so only its part is measured, but playback moves on by both.
        var output = new float[Mixer.Frequency / 20 * 2];
        Mixer.Mix(output);
        Mixer.Mix(output);
        return (Loudness(0), Loudness(1));

        float Loudness(int ear) => MathF.Sqrt(output.Where((_, i) => i % 2 == ear).Average(sample => sample * sample));
    }

    [Theory]
    [InlineData(1, 1)]
    [InlineData(2, 0.5)]
    [InlineData(0.5, 2)]
    public void Without_a_device_a_clip_ends_after_its_length(float pitch, float seconds)
    {
        var source = AddSource();
        source.Pitch = pitch;
        source.Play();

        // Checks 0.04 s before and after the expected end. At pitch 2 that is at 0.46 s and 0.54
        // s.
        host.Step(seconds - 0.04f);
        Assert.True(source.IsPlaying);
        host.Step(0.08f);
        Assert.False(source.IsPlaying);
        Assert.Equal(0, Mixer.Count);
    }

    [Fact]
    public void A_clip_continues_after_a_pause_and_starts_again_after_a_stop()
    {
        var source = AddSource();
        source.Play();
        host.Step(0.5f);
        source.Pause();
        // As long as the whole clip, so it would have ended here if the pause didn't hold its
        // position.
        host.Step(1);
        Assert.False(source.IsPlaying);
        source.Play();
        Assert.Equal(0.5f, source.Time, 0.03f);

        source.Stop();
        source.Play();
        Assert.Equal(0, source.Time);
    }

    [Fact]
    public void A_loop_goes_on_while_the_game_is_paused_and_ends_with_its_object()
    {
        var source = AddSource();
        source.Loop = true;
        source.Play();
        // Stops game time but not the sound: after 2.5 s, a loop of 1 s is halfway through its
        // third round.
        Clock.Scale = 0;
        host.Step(2.5f);
        Assert.True(source.IsPlaying);
        Assert.Equal(0.5f, source.Time, 0.05f); // The clip lasts 1 s.

        EngineObject.DestroyNow(source.SceneObject);
        // The mixer's count is read after a step, in which the engine can drop the destroyed
        // source.
        host.Step();
        Assert.Equal(0, Mixer.Count);
    }

    /// <summary>The clip ends exactly where one of the device's reads ends.</summary>
    [Fact]
    public void A_loop_goes_on_after_its_end()
    {
        var source = AddSource();
        source.Loop = true;
        source.Play();
        host.Step();
        // Each read takes 0.2 s, so the fifth and the tenth end exactly at the clip's end.
        for (var part = 0; part < 10; part++) Mixer.Mix(new float[2 * Mixer.Frequency / 5]);
        Assert.Equal(ToneLoudness, MeasureLoudness().Left, 0.01f);
    }

    [Fact]
    public void A_one_shot_ends_in_real_time_however_fast_the_game_runs()
    {
        var source = AudioSource.PlayAt(clip, Vector3.One, pitch: 0.5f, delay: 0.2f);
        // Kept before the end, because the finished sound takes its object with it.
        var sceneObject = source.SceneObject;

        // At half speed and with the delay, the sound ends after 2.2 s of real time.
        host.Step(1);
        // If the pace also sped up the sound, 1 s + 4 s would be past its end. In real time only 2
        // s have gone by after the next step, and 2.4 s after the last.
        Clock.Pace = 4;
        host.Step(1);
        Assert.True(source.IsPlaying);
        host.Step(0.4f);
        Assert.False(sceneObject.IsAlive);
    }

    [Fact]
    public void A_world_sound_fades_with_distance_and_comes_from_its_side()
    {
        AddListener();
        var source = AddSource(new Vector3(1, 0, 0));
        source.SpatialBlend = 1;
        source.Loop = true;
        source.Play();
        host.Step();
        var near = MeasureLoudness();
        Assert.True(near.Right > 2 * near.Left);

        // Straight ahead of the listener, so both ears must hear the same. At distance 10, a tenth
        // of the loudness is left.
        source.Transform.Position = new Vector3(0, 0, 10);
        host.Step();
        var far = MeasureLoudness();
        Assert.Equal(far.Left, far.Right, 1e-4f);
        Assert.Equal(0.1f, far.Left / ToneLoudness, 0.01f);

        // Without spatial blend the distance no longer counts, so the full loudness returns from
        // the same place.
        source.SpatialBlend = 0;
        host.Step();
        Assert.Equal(ToneLoudness, MeasureLoudness().Left, 0.01f);
    }

    /// <summary>-6.02 decibels halve the amplitude, here in both groups.</summary>
    [Fact]
    public void A_group_lowers_the_volume_of_all_groups_and_sources_in_it()
    {
        var master = new MixerGroup("master") { Volume = -6.02f };
        var source = AddSource();
        source.Group = new MixerGroup("effects", master) { Volume = -6.02f };
        source.Loop = true;
        source.Play();
        host.Step();
        // Both groups halve the amplitude, so a quarter remains: 0.3535 / 4 = 0.088.
        Assert.Equal(ToneLoudness / 4, MeasureLoudness().Left, 0.003f);

        // -80 decibels must count as silence. As a plain factor it would be 0.0001, and the exact
        // comparison with 0 would fail.
        master.Volume = -80;
        host.Step();
        Assert.Equal(0, MeasureLoudness().Left);
    }

    [Fact]
    public void A_source_without_a_group_is_silenced_with_the_default_one()
    {
        AudioSource.DefaultGroup = new MixerGroup("effects") { Volume = -80 };
        AddSource().Play();
        host.Step();
        Assert.Equal(0, MeasureLoudness().Left);
    }

    [Fact]
    public void The_low_pass_filter_damps_high_sounds_only()
    {
        var source = AddSource();
        source.Loop = true;
        // Lies between the two tones: 440 Hz must pass almost unchanged, and 8000 Hz must nearly
        // vanish.
        source.LowPass = 1000;
        source.Play();
        Assert.Equal(ToneLoudness, MeasureLoudness().Left, 0.02f);

        source.Clip = new AudioClip("high", Tone(8000, 1), 1, Mixer.Frequency);
        source.Play();

        // The first clip fades out.
        MeasureLoudness();
        Assert.True(MeasureLoudness().Left < 0.01f);
    }

    [Fact]
    public void Switching_the_low_pass_filter_on_and_off_does_not_click()
    {
        var source = AddSource();
        source.Loop = true;
        source.Play();
        const int off = 22000;
        var output = new float[2 * 1000];
        var lastSample = 0f;
        // Covers switching on from off, moving between two active frequencies, and switching off
        // and on again.
        foreach (var frequency in new[] { off, 18000, 15000, 18000, off, 18000 })
        {
            source.LowPass = frequency;
            host.Step();
            Mixer.Mix(output);
            // Compares the first left sample with the last left one of the previous buffer, where
            // a change of filter would click. The tone alone moves by up to 0.029, so 0.05 leaves
            // little room. The first round compares with silence.
            Assert.True(MathF.Abs(output[0] - lastSample) < 0.05f, $"{frequency}: {lastSample} to {output[0]}");
            // The buffer ends with a right sample, so the last left one is second from the end.
            lastSample = output[^2];
        }
    }

    [Fact]
    public void Stopping_in_the_middle_does_not_click()
    {
        var source = AddSource();
        source.Play();
        MeasureLoudness(); // only plays 0.1 s
        source.Stop();

        // 512 frames for each ear, within which the stopped sound has to fade out.
        var output = new float[1024];
        Mixer.Mix(output);
        // Only one ear is compared, because neighbours in the buffer belong to different ears.
        float[] left = [.. output.Where((_, i) => i % 2 == 0)];
        var jumps = left.Zip(left.Skip(1), (sample, next) => MathF.Abs(next - sample));
        Assert.True(jumps.Max() < 0.035f); // The clip itself has 0.029.
        Assert.Equal(0, output[^1], 0.01f);
        Assert.Equal(0, MeasureLoudness().Left);
    }

    [Fact]
    public void A_clip_never_plays_the_same_variant_twice_in_a_row()
    {
        AudioClip[] variants =
            [.. Enumerable.Range(0, 3).Select(i => new AudioClip($"{i}", Tone(440, 0.1f + 0.1f * i), 1, Mixer.Frequency))];
        var clip = new AudioClip("all", variants);
        var played = Enumerable.Range(0, 50).Select(_ => clip.ChooseVariant()).ToList();
        Assert.Equal(0.3f, clip.Length, 0.001f); // that of the longest
        Assert.Equal(3, played.Distinct().Count());
        // Fifty choices have 49 neighbouring pairs, so the index starts at 1.
        Assert.DoesNotContain(Enumerable.Range(1, 49), i => played[i] == played[i - 1]);
    }

    [Fact]
    public void Many_loud_sounds_together_do_not_exceed_the_greatest_amplitude()
    {
        // The same tone starts 20 times in step, so the plain sum would peak at 20 × 0.5 = 10. The
        // output must stay within 1 but still be loud.
        for (var i = 0; i < 20; i++) AddSource().Play();
        var output = new float[4096];
        Mixer.Mix(output);
        Assert.InRange(output.Max(), 0.9f, 1);
    }

    [Fact]
    public void A_steady_frame_allocates_nothing()
    {
        AddListener();
        for (var i = 0; i < 10; i++)
        {
            // The distances run from 0 to 9, so one source lies exactly at the listener.
            var source = AddSource(new Vector3(i, 0, 0));
            source.Loop = true;
            source.SpatialBlend = 1;
            source.Play();
        }

        // Lets everything that is allocated once, at the start of playback, happen before the
        // count is taken.
        host.Step(1);
        var before = GC.GetAllocatedBytesForCurrentThread();
        // 100 steps of 0.02 s make 2 s, so each loop of 1 s also passes its end while allocations
        // are counted. The counter sees only this thread, so Advance is called directly on it.
        for (var i = 0; i < 100; i++) AudioScene.Advance(0.02f);
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
    }
}
