/*
 * Defines a table of recipes and the functions that synthesize their samples. Most sounds mix
 * struck materials with short bursts of filtered noise, and the dice vary pitch, strength and
 * timing. Tones with a gliding pitch add up their phase sample by sample, so their functions must
 * be called once per sample and in order of time. The two loops need more care: whatever modulates
 * them has to complete whole periods within their length.
 */
using static Rollendra.Tools.Sounds.Material;

namespace Rollendra.Tools.Sounds.Effects;

/// <summary>The sounds of balls that roll, knock, break and fall, depending on what they are made of.</summary>
public static class BallSounds
{
    /// <summary>
    /// Recipes that ignore the variant get their differences from the dice alone. The slide whistle
    /// uses neither, so it comes out the same each time.
    /// </summary>
    public static readonly Recipe[] All =
    [
        new("ball-contact", 4, -18, Contact),
        new("ball-dizzy", 2, -20, (dice, _) => Dizzy(dice, 520)),
        new("ball-break", 3, -16, Break),
        new("ball-rolling", 1, -24, (dice, _) => Rolling(dice)) { Loop = true },
        new("ball-wind", 1, -16, (dice, _) => Wind(dice)) { Loop = true },
        new("bowling-contact", 3, -18, (dice, _) =>
            Wood.Struck(150 * dice.Near(0.05), ring: 2.2).With(Glass.Struck(900 * dice.Near(0.05), 0.4, 0.4).Gain(0.2))),
        new("metal-contact", 3, -18, (dice, _) => Metal.Struck(430 * dice.Near(0.07), 0.7).LowPass(6000).With(Wood.Struck(190).Gain(0.8))),
        new("sparkle-contact", 3, -21, (dice, variant) => Sparkle(dice, variant)),
        new("sparkle-break", 1, -17, (dice, _) => Sparkles(dice)),
        new("soccer-contact", 3, -18, (dice, _) => Leather(dice, 170, 0.09)),
        new("soccer-thud", 1, -18, (dice, _) => Leather(dice, 115, 0.16)),
        new("soccer-deflate", 1, -18, (dice, _) => Deflate(dice)),
        new("soccer-fall", 1, -21, (_, _) => SlideWhistle(900, 300, 0.9)),
        new("pumpkin-contact", 2, -18, (dice, _) => Leather(dice, 210, 0.07).With(Wood.Struck(340 * dice.Near(0.05), 0.5).Gain(0.5))),
        new("pumpkin-smash", 1, -16, (dice, _) => Smash(dice)),
        new("figure-contact", 3, -18, (dice, _) =>
            Wood.Struck(640 * dice.Near(0.08), 0.6).With(Wood.Struck(470 * dice.Near(0.08), 0.6).Gain(0.7), dice.Between(0.04, 0.07))),
        new("figure-dizzy", 1, -20, (dice, _) => Dizzy(dice, 390)),
    ];

    /// <summary>A glass marble knocks on wood.</summary>
    private static float[] Contact(Dice dice, int variant) =>
        Wood.Struck(new[] { 420, 470, 395, 445 }[variant] * dice.Near(0.02), 0.8, 1.3)
            .With(Glass.Struck(1900 * dice.Near(0.06), 0.5, 0.25).Gain(0.22))
            .With(dice.Noise(0.012).BandPass(1400).Fade(0.001, 0.01).Gain(0.3));

    /// <summary>The pitch staggers downwards like somebody who sees stars.</summary>
    private static float[] Dizzy(Dice dice, double hertz)
    {
        // Wobbles per second of the pitch, drawn once for the whole sound.
        var sway = dice.Between(6.5, 7.5);
        var turns = 0.0;
        var voice = Wave.Make(0.95, time =>
        {
            // The pitch changes all the time, so the phase is summed up; computing it as pitch
            // times time would distort the glide. From 520 hertz it sinks by 0.28 * 0.95, about 27
            // %, to some 382 at the end, with a sway of 9 % around that.
            turns += hertz * (1 - 0.28 * time) * (1 + 0.09 * Math.Sin(Math.Tau * sway * time)) / Wave.Frequency;
            return Math.Sin(Math.Tau * turns) + 0.25 * Math.Sin(Math.Tau * 2 * turns) + 0.08 * Math.Sin(Math.Tau * 3 * turns);
        });
        // The decay leaves about 8 % at 0.95 seconds, which is still audible, so the fade takes it
        // to silence. The knock of wood is added after both and keeps its own attack.
        return voice.Shape(time => Math.Exp(-time / 0.38)).Fade(0.012, 0.2).With(Wood.Struck(hertz / 1.5).Gain(0.9));
    }

    /// <summary>
    /// The variant is not used; the takes differ by the dice.
    /// </summary>
    private static float[] Break(Dice dice, int variant)
    {
        var sound = Wood.Struck(330 * dice.Near(0.1), 1, 1.6)
            .With(dice.Noise(0.07).BandPass(1700).Shape(time => Math.Exp(-time / 0.018)).Gain(0.9));
        for (var shard = 0; shard < 16; shard++)
        {
            // The exponent crowds the shards towards the start: a draw of 0.5 gives 0.012 + 0.36 *
            // 0.31, about 0.12 seconds, while the latest possible start is 0.372. The factor 1 -
            // at below makes late shards quieter.
            var at = 0.012 + 0.36 * Math.Pow(dice.Between(0, 1), 1.7);
            var clink = Glass.Struck(dice.Between(1100, 3400), 0.5, dice.Between(0.25, 0.7));
            sound = sound.With(clink.Gain(dice.Between(0.1, 0.34) * (1 - at)), at);
        }

        return sound.LowPass(7000);
    }

    /// <summary>A low murmur with the grain of the wood in it.</summary>
    private static float[] Rolling(Dice dice)
    {
        // The same noise feeds three bands, from a strong low one to a faint high one. Around
        // filters it as a loop, so that the filters leave no click where the end meets the
        // beginning. The length of 2.4 seconds recurs below in the periods and in the latest
        // grain, so these have to change together.
        var noise = dice.Noise(2.4);
        var body = noise.Around(loop => loop.BandPass(210, 0.9)).Gain(1.3)
            .With(noise.Around(loop => loop.BandPass(520, 0.5)).Gain(0.8))
            .With(noise.Around(loop => loop.BandPass(1250, 0.6)).Gain(0.22));

        // A whole number of periods fits into the loop, so that its end meets its beginning.
        body.Shape(time => 1 + 0.18 * Math.Sin(Math.Tau * time * 20 / 2.4) + 0.1 * Math.Sin(Math.Tau * time * 7 / 2.4));
        // The grains start before 2.39, just inside the loop, and WithAround carries a tail that
        // passes the end over to the beginning. Its result is not used, as it works on the body in
        // place.
        for (var grain = 0; grain < 34; grain++)
            body.WithAround(Wood.Struck(dice.Between(380, 900), 0.5, 0.6).Gain(dice.Between(0.01, 0.05)), dice.Between(0, 2.39));
        return body;
    }

    /// <summary>
    /// In 4 seconds the band's centre goes through one slow and three faster swings, and the
    /// loudness through two, all whole numbers, so the loop closes. The centre stays between 520 -
    /// 260 and 520 + 260 hertz.
    /// </summary>
    private static float[] Wind(Dice dice) => dice.Noise(4)
        .Around(loop =>
            Filter.MovingBand(loop, 0.45, time => 520 + 190 * Math.Sin(Math.Tau * time / 4) + 70 * Math.Sin(Math.Tau * time * 3 / 4)))
        .Shape(time => 1 + 0.2 * Math.Sin(Math.Tau * time / 2))
        .Around(loop => loop.LowPass(2500));

    /// <summary>
    /// The variant picks one of three pitches, so it must be 0, 1 or 2.
    /// </summary>
    private static float[] Sparkle(Dice dice, int variant) =>
        Bell.Struck(new[] { 1175, 1319, 1568 }[variant], 0.5, 0.5).With(Wood.Struck(520 * dice.Near(0.05), 0.5).Gain(0.6));

    private static float[] Sparkles(Dice dice)
    {
        // Starts from silence as a base to mix the notes into. They follow each other at 0.055
        // seconds plus a small random delay and get softer: the eighth starts at about 0.39 with a
        // gain of 0.5 - 0.21 = 0.29.
        var sound = Wave.Make(1.2, _ => 0);
        int[] notes = [2349, 1976, 1760, 1568, 1319, 1175, 988, 784];
        for (var i = 0; i < notes.Length; i++)
            sound = sound.With(Bell.Struck(notes[i], 0.4, 0.5).Gain(0.5 - 0.03 * i), i * 0.055 + dice.Between(0, 0.01));
        return sound;
    }

    /// <summary>
    /// The seconds are the time of decay, not the length. The body lasts five times as long, when
    /// less than 1 % is left: 0.09 gives 0.45 seconds.
    /// </summary>
    private static float[] Leather(Dice dice, double hertz, double seconds)
    {
        var low = hertz * dice.Near(0.06);
        var turns = 0.0;
        var body = Wave.Make(seconds * 5, time =>
        {
            // The pitch starts at 1.9 times its final value and drops within a few hundredths of a
            // second, which gives the thump of a blow.
            turns += low * (1 + 0.9 * Math.Exp(-time / 0.02)) / Wave.Frequency;
            return Math.Sin(Math.Tau * turns) * Math.Exp(-time / seconds);
        });
        return body.With(dice.Noise(0.06).BandPass(700).Shape(time => Math.Exp(-time / 0.012)).Gain(0.8)).Fade(0.001, 0.02);
    }

    /// <summary>
    /// The band sinks from 2300 to 650 hertz over 1.1 seconds. The flutter slows down with it: the
    /// phase 16t - 4t² means 16 - 8t beats per second, so from 16 to about 7.
    /// </summary>
    private static float[] Deflate(Dice dice) =>
        Filter.MovingBand(dice.Noise(1.1), 0.35, time => 2300 - 1500 * time)
            .Shape(time => (0.75 + 0.25 * Math.Sin(Math.Tau * (16 * time - 4 * time * time))) * Math.Exp(-time / 0.7))
            .Fade(0.02, 0.3).LowPass(5000);

    private static float[] SlideWhistle(double from, double to, double seconds)
    {
        var turns = 0.0;
        return Wave.Make(seconds, time =>
        {
            var part = time / seconds;
            // The power makes the glide even to the ear, by equal ratios in equal times: halfway
            // from 900 to 300 the pitch is about 520, not 600. The last factor adds a light
            // vibrato, six times a second.
            turns += from * Math.Pow(to / from, part) * (1 + 0.012 * Math.Sin(Math.Tau * 6 * time)) / Wave.Frequency;
            return Math.Sin(Math.Tau * turns) + 0.12 * Math.Sin(Math.Tau * 3 * turns);
        }).Fade(0.05, 0.3);
    }

    private static float[] Smash(Dice dice)
    {
        var sound = Leather(dice, 130, 0.13);
        // Nine soft drops at random times within the first third of a second; their bend may be
        // negative or positive, so some glide the other way.
        for (var drop = 0; drop < 9; drop++)
            sound = sound.With(Rubber.Struck(dice.Between(240, 620), 0.5, 0.7, bend: dice.Between(-0.5, 0.6)).Gain(dice.Between(0.15, 0.4)),
                dice.Between(0.02, 0.32));
        // The centre falls from 1300 to 460 hertz in 0.35 seconds. A longer noise needs a gentler
        // slope, or the centre would pass below zero.
        var splash = Filter.MovingBand(dice.Noise(0.35), 0.7, time => 1300 - 2400 * time).Shape(time => Math.Exp(-time / 0.09));
        return sound.With(splash.Gain(1.2)).LowPass(5000);
    }
}
