/*
 * Synthesizes the sounds of track objects from two sources: struck materials and filtered noise,
 * joined in places by motor tones and gliding sines. Each recipe in All calls one method here or
 * mixes its strokes directly, with Dice varying pitch, level or timing in most of them. Recipes
 * marked Loop must join end to start by themselves, because Mastering.Effect neither trims nor
 * fades them; the others may simply die away. Levels inside a method matter only relative to each
 * other, since mastering sets the final loudness.
 */
using static Rollendra.Tools.Sounds.Material;

namespace Rollendra.Tools.Sounds.Effects;

/// <summary>What stands along the track: bumpers, machines, enemies, secrets.</summary>
public static class ObjectSounds
{
    /// <summary>
    /// Bumper uses its variant as an index into arrays of three notes, so a variant outside 0 to 2
    /// throws. Raising its count means adding notes to both arrays.
    /// </summary>
    public static readonly Recipe[] All =
    [
        new("bumper", 3, -18, Bumper),
        new("swoosh", 2, -19, (dice, _) => Swoosh(dice, 0.5, 450, 1700)),
        new("spring-load", 1, -23, (dice, _) => Ratchet(dice)) { Loop = true },
        new("click-clack", 3, -21, (dice, _) =>
            Wood.Struck(760 * dice.Near(0.05), 0.7).With(Wood.Struck(540 * dice.Near(0.05), 0.7), 0.085 * dice.Near(0.1))),
        new("teleport", 1, -19, (dice, _) => Teleport(dice)),
        new("reveal", 1, -17, (_, _) => Reveal()),
        new("splash", 3, -19, (dice, _) => Splash(dice)),
        new("saw-burst", 4, -21, (dice, _) => Burst(dice)),
        new("saw-hum", 1, -26, (dice, _) => SawHum(dice)) { Loop = true },
        new("saw-blade", 2, -22, (dice, _) => Blade(dice)),
        new("mace-slam", 3, -15, (dice, _) => Slam(dice)),
        new("slime-hop", 3, -21, (dice, _) => Squish(dice, 230, 470)),
        new("slime-touch", 2, -20, (dice, _) => Squish(dice, 380, 170)),
        new("vacuum", 1, -22, (dice, _) => Vacuum(dice)) { Loop = true },
        new("thunder", 3, -15, (dice, _) => Thunder(dice)),
    ];

    /// <summary>A rubber ring on a tuned bar; its notes belong to the key of the music.</summary>
    private static float[] Bumper(Dice dice, int variant) =>
        Rubber.Struck(new[] { 392, 494, 587 }[variant], 0.8, 1.6, bend: -0.35)
            .With(Bell.Struck(new[] { 784, 988, 1175 }[variant], 0.8, 0.35).Gain(0.4))
            .With(Wood.Struck(170 * dice.Near(0.04)).Gain(0.9));

    /// <summary>
    /// The powers below 1 pull both peaks ahead of the middle: the volume is highest at about 37%
    /// of the time and the band at about 42%, so the sound swells quickly and trails off slowly.
    /// </summary>
    private static float[] Swoosh(Dice dice, double seconds, double low, double high) =>
        Filter.MovingBand(dice.Noise(seconds), 0.5, time => low + (high - low) * Math.Sin(Math.PI * Math.Pow(time / seconds, 0.8)))
            .Shape(time => Math.Pow(Math.Sin(Math.PI * Math.Pow(time / seconds, 0.7)), 2)).Fade(0.02, 0.1);

    private static float[] Ratchet(Dice dice)
    {
        var loop = Wave.Make(1, _ => 0);
        // An even number of teeth keeps high and low alternating across the seam. The last starts
        // at 0.917 and lasts about 0.175 seconds, past the end of the loop, hence WithAround. Its
        // result isn't assigned, so the loop counts on it mixing into the array in place.
        for (var tooth = 0; tooth < 12; tooth++)
            loop.WithAround(Wood.Struck((tooth % 2 == 0 ? 980 : 870) * dice.Near(0.02), 0.6, 0.5).Gain(dice.Near(0.15)), tooth / 12.0);
        return loop;
    }

    private static float[] Teleport(Dice dice)
    {
        var sound = Swoosh(dice, 0.75, 500, 2200).Gain(0.7);
        int[] notes = [392, 494, 587, 784, 988, 1175];
        // The last bell starts at 0.4 seconds and rings for about 1.5, so the notes outlast the
        // swoosh.
        for (var i = 0; i < notes.Length; i++) sound = sound.With(Bell.Struck(notes[i], 0.5, 0.4).Gain(0.35), 0.05 + i * 0.07);
        return sound;
    }

    private static float[] Reveal()
    {
        var sound = Wave.Make(0.1, _ => 0);
        int[] notes = [392, 494, 587, 784, 988, 1175, 1568];
        for (var i = 0; i < notes.Length; i++)
            sound = sound.With(Bell.Struck(notes[i], 0.6, 0.9).With(Wood.Struck(notes[i], 0.3, 2).Gain(0.4)).Gain(0.5 + 0.04 * i),
                i * 0.09);
        return sound;
    }

    private static float[] Splash(Dice dice)
    {
        var sound = Filter.MovingBand(dice.Noise(0.6), 1.1, time => 900 + 1500 * Math.Exp(-time / 0.1))
            .Shape(time => Math.Exp(-time / 0.11)).Fade(0.004, 0.2);
        // The power 1.4 crowds the bubbles towards the start: a draw of 0.5 lands at about 0.23
        // seconds, not 0.29. A bend of -0.6 starts each at 40% of its pitch and lets it glide up.
        for (var bubble = 0; bubble < 12; bubble++)
            sound = sound.With(Rubber.Struck(dice.Between(420, 1300), 0.3, 0.45, bend: -0.6).Gain(dice.Between(0.1, 0.3)),
                0.04 + 0.5 * Math.Pow(dice.Between(0, 1), 1.4));
        return sound.LowPass(6000);
    }

    /// <summary>A small motor that speeds up and slows down again.</summary>
    private static float[] Burst(Dice dice)
    {
        var top = 175 * dice.Near(0.08);
        var turns = 0.0;
        // The pitch changes, so the turns are added up sample by sample; multiplying time by the
        // current pitch would bend it wrongly. This needs the samples to be made once each and in
        // order. With top at 175, the motor goes from 131 Hz to 175 and back within half a second.
        var motor = Wave.Make(0.55, time =>
        {
            turns += top * (0.75 + 0.25 * Math.Sin(Math.PI * Math.Min(time / 0.5, 1))) / Wave.Frequency;
            return Buzz(turns);
        });
        return motor.With(dice.Noise(0.55).BandPass(1500, 0.8).Gain(0.35)).Shape(time => Math.Sin(Math.PI * Math.Min(time / 0.55, 1)))
            .LowPass(2300).Fade(0.02, 0.1);
    }

    /// <summary>
    /// Nine overtones, each weaker in proportion to its number, come close to a sawtooth wave. The
    /// argument counts whole cycles, not radians.
    /// </summary>
    private static double Buzz(double turns)
    {
        var sum = 0.0;
        for (var tone = 1; tone <= 9; tone++) sum += Math.Sin(Math.Tau * tone * turns) / tone;
        return sum;
    }

    /// <summary>
    /// Both 96 and 11 Hz complete whole cycles in two seconds (192 and 22), so the wave meets
    /// itself at the seam; a new pitch must do the same. Around lets the filters run across the
    /// seam too.
    /// </summary>
    private static float[] SawHum(Dice dice) =>
        Wave.Make(2, time => Buzz(96 * time) * (1 + 0.15 * Math.Sin(Math.Tau * 11 * time))).Around(loop => loop.LowPass(900))
            .With(dice.Noise(2).Around(loop => loop.BandPass(1300, 0.7)).Gain(0.16));

    private static float[] Blade(Dice dice) =>
        Filter.MovingBand(dice.Noise(0.34), 0.3, time => 1500 + 2600 * time).Shape(time => Math.Sin(Math.PI * Math.Min(1, time / 0.34)))
            .With(Metal.Struck(880 * dice.Near(0.05), 0.4, 0.3).Gain(0.1), 0.1).LowPass(5000).Fade(0.01, 0.05);

    private static float[] Slam(Dice dice)
    {
        var turns = 0.0;
        var body = Wave.Make(0.7, time =>
        {
            // The pitch drops from 162 Hz towards 82, and is already near 111 after 0.025 seconds,
            // which gives the blow its thump.
            turns += (82 + 80 * Math.Exp(-time / 0.025)) / Wave.Frequency;
            return Math.Sin(Math.Tau * turns) * Math.Exp(-time / 0.13);
        });
        body = body.With(Metal.Struck(260 * dice.Near(0.05), 0.8, 0.9).Gain(0.45)).With(Wood.Struck(190 * dice.Near(0.06), 1, 2));
        for (var pebble = 0; pebble < 8; pebble++)
            body = body.With(Wood.Struck(dice.Between(500, 1200), 0.6).Gain(dice.Between(0.04, 0.14)), dice.Between(0.08, 0.45));
        return body.LowPass(5000).Fade(0.001, 0.05);
    }

    private static float[] Squish(Dice dice, double from, double to)
    {
        var start = from * dice.Near(0.08);
        var end = to * dice.Near(0.08);
        var turns = 0.0;
        var body = Wave.Make(0.3, time =>
        {
            // Moves by equal ratios, as the ear hears pitch, and holds the end after 0.16 seconds.
            // From 230 to 470 the halfway pitch is about 329 Hz, not 350.
            turns += start * Math.Pow(end / start, Math.Min(time / 0.16, 1)) / Wave.Frequency;
            return Math.Sin(Math.Tau * turns) + 0.3 * Math.Sin(Math.Tau * 2 * turns);
        });
        var air = Filter.MovingBand(dice.Noise(0.2), 0.4, time => 700 + 2200 * time).Shape(time => Math.Exp(-time / 0.05));
        return body.Shape(time => Math.Exp(-time / 0.08)).Fade(0.008, 0.08).With(air.Fade(0.005, 0.05).Gain(0.5));
    }

    /// <summary>
    /// As in SawHum, 118 and 5 Hz fit the two seconds in whole cycles.
    /// </summary>
    private static float[] Vacuum(Dice dice) =>
        Wave.Make(2, time => 0.5 * Buzz(118 * time)).Around(loop => loop.LowPass(700))
            .With(dice.Noise(2).Around(loop => loop.BandPass(850, 0.8)).Shape(time => 1 + 0.12 * Math.Sin(Math.Tau * 5 * time)).Gain(0.9));

    private static float[] Thunder(Dice dice)
    {
        var rumble = dice.Noise(3.4).BandPass(150, 0.9).LowPass(420).Gain(9);
        // ToArray fixes the draws once. Without it, the sum below would throw the dice anew for
        // every sample.
        var rolls = Enumerable.Range(0, 5).Select(i => (At: i * dice.Between(0.3, 0.5), Level: dice.Between(0.4, 1))).ToArray();
        // Each roll is silent before its start, where the decay would otherwise grow above 1. The
        // result isn't assigned, so this relies on Shape changing rumble in place.
        rumble.Shape(time =>
            rolls.Sum(roll => time < roll.At ? 0 : roll.Level * Wave.Smooth((time - roll.At) / 0.05) * Math.Exp(-(time - roll.At) / 0.45)));
        var crack = dice.Noise(0.5).BandPass(900, 1.2).Shape(time => Math.Exp(-time / 0.07)).Gain(0.8);
        return rumble.With(crack).LowPass(3500).Fade(0.004, 0.9);
    }
}
