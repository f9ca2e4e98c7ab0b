namespace Rollendra.Tools.Sounds.Music;

/// <summary>Plays one note: its pitch, how long it is held, and how hard it is struck from 0 to 1.</summary>
public delegate float[] Instrument(double hertz, double seconds, double force);

/// <summary>The instruments of the game's music, which sound like toys.</summary>
public static class Instruments
{
    private static readonly Dice dice = new(7);

    /// <summary>Soft mallets on wood: the higher, the shorter it rings.</summary>
    public static float[] Marimba(double hertz, double seconds, double force)
    {
        var ring = 0.42 * Math.Pow(330 / hertz, 0.55);
        var bar = new Material((1, 1, ring), (3.93, 0.4 * force, ring * 0.3), (9.4, 0.12 * force, ring * 0.1));
        return bar.Struck(hertz).With(dice.Noise(0.03).BandPass(2200).Shape(time => Math.Exp(-time / 0.005)).Gain(0.3 * force)).Gain(force);
    }

    /// <summary>A plucked metal tongue over a wooden box.</summary>
    public static float[] Kalimba(double hertz, double seconds, double force)
    {
        var ring = 0.6 * Math.Pow(440 / hertz, 0.5);
        var tongue = new Material((1, 1, ring), (2, 0.25, ring * 0.5), (5.8, 0.16 * force, ring * 0.14));
        return tongue.Struck(hertz).With(Material.Wood.Struck(310).Gain(0.15 * force)).Gain(force);
    }

    public static float[] Glockenspiel(double hertz, double seconds, double force) => Material.Bell.Struck(hertz, 0.5, 1.3).Gain(force);

    /// <summary>The teeth of a comb: pure, with a small glint.</summary>
    public static float[] MusicBox(double hertz, double seconds, double force) =>
        new Material((1, 1, 0.5), (2, 0.12, 0.3), (4.02, 0.14 * force, 0.09), (6.3, 0.05 * force, 0.03)).Struck(hertz).Gain(force);

    /// <summary>A gut string, damped soon after the note's end.</summary>
    public static float[] Pluck(double hertz, double seconds, double force)
    {
        var tones = Enumerable.Range(1, 7).Select(n => ((double)n, Math.Sin(n * 0.75) / Math.Pow(n, 1.5), 0.4 / Math.Pow(n, 0.8)));
        var sound = new Material([.. tones]).Struck(hertz, 0.6 + 0.4 * force);
        return sound[..Math.Min(sound.Length, Wave.Frames(seconds + 0.22))].Fade(0.002, 0.2).Gain(force);
    }

    /// <summary>A clay flute, with the breath that starts each note.</summary>
    public static float[] Ocarina(double hertz, double seconds, double force) =>
        Blown(hertz, seconds, 1, 0.1, 0.05).With(dice.Noise(0.12).BandPass(2 * hertz, 0.5).Fade(0.02, 0.09).Gain(0.25)).Gain(force);

    /// <summary>A wooden pipe with a reed: hollow, for it has hardly any even overtones.</summary>
    public static float[] Reed(double hertz, double seconds, double force) =>
        Blown(hertz, seconds, 1, 0.08, 0.42, 0.05, 0.16, 0.02, 0.05).LowPass(2800).Gain(force);

    /// <summary>Long notes begin to waver, and sink a little as the breath runs out.</summary>
    private static float[] Blown(double hertz, double seconds, params double[] overtones)
    {
        var turns = 0.0;
        return Wave.Make(seconds + 0.04, time =>
        {
            turns += hertz * (1 + 0.005 * Wave.Smooth((time - 0.15) / 0.4) * Math.Sin(Math.Tau * 5.2 * time)) / Wave.Frequency;
            var sum = 0.0;
            for (var i = 0; i < overtones.Length; i++) sum += overtones[i] * Math.Sin(Math.Tau * (i + 1) * turns);
            return sum * (0.6 + 0.4 * Math.Exp(-time / 0.35));
        }).Fade(0.03, 0.09);
    }

    public static float[] Bass(double hertz, double seconds, double force)
    {
        var length = seconds + 0.12;
        return Wave.Make(length, time =>
            (Math.Sin(Math.Tau * hertz * time) + 0.32 * Math.Sin(Math.Tau * 2 * hertz * time) * Math.Exp(-time / 0.25)
                + 0.1 * Math.Sin(Math.Tau * 3 * hertz * time) * Math.Exp(-time / 0.1))
            * Math.Exp(-time / 0.9)).Fade(0.008, 0.1).Gain(force);
    }

    /// <summary>Soft held tones behind the others.</summary>
    public static float[] Pad(double hertz, double seconds, double force)
    {
        var first = dice.Between(0, 1);
        var second = dice.Between(0, 1);
        return Wave.Make(seconds + 0.5, time =>
            Math.Sin(Math.Tau * (hertz * 1.0015 * time + first)) + Math.Sin(Math.Tau * (hertz * 0.9985 * time + second))
                + 0.25 * Math.Sin(Math.Tau * 2 * hertz * time))
            .Fade(0.35, 0.5).Gain(0.5 * force);
    }

    /// <summary>A short hiss that is the same for all notes.</summary>
    public static float[] Shaker(double hertz, double seconds, double force) =>
        dice.Noise(0.09).BandPass(5200, 0.8).Shape(time => Wave.Smooth(time / 0.018) * Math.Exp(-time / 0.022)).Fade(0.002, 0.03)
            .Gain(force);

    public static float[] Woodblock(double hertz, double seconds, double force) => Material.Wood.Struck(hertz, 0.6, 0.9).Gain(force);

    /// <summary>A small tin drum, played with a brush.</summary>
    public static float[] Brush(double hertz, double seconds, double force) =>
        dice.Noise(0.2).BandPass(2400, 1.3).Shape(time => Math.Exp(-time / 0.04)).Fade(0.003, 0.05)
            .With(Material.Rubber.Struck(195, 0.7, 0.5).Gain(0.35)).Gain(force);

    public static float[] Drum(double hertz, double seconds, double force)
    {
        var turns = 0.0;
        return Wave.Make(0.35, time =>
        {
            turns += (52 + 48 * Math.Exp(-time / 0.02)) / Wave.Frequency;
            return Math.Sin(Math.Tau * turns) * Math.Exp(-time / 0.09);
        }).Fade(0.002, 0.05).Gain(force);
    }

    /// <summary>A marble that clicks down a small staircase: a noise of the toy rather than an instrument.</summary>
    public static float[] Marbles(double hertz, double seconds, double force)
    {
        var sound = Wave.Make(0.1, _ => 0);
        for (var step = 0; step < 9; step++)
        {
            var knock = Material.Glass.Struck(2100 - 110 * step, 0.4, 0.3).With(Material.Wood.Struck(760 - 40 * step, 0.5));
            sound = sound.With(knock.Gain(0.5 + 0.05 * step), 0.105 * step - 0.0035 * step * step);
        }

        return sound.Gain(force);
    }
}
