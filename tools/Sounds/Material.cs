namespace Rollendra.Tools.Sounds;

/// <summary>What something is made of, as one hears it: the tones in which it rings when it is struck.</summary>
public sealed record Material(params (double Ratio, double Level, double Seconds)[] Tones)
{
    public static readonly Material Wood = new((1, 1, 0.05), (2.3, 0.5, 0.028), (3.9, 0.25, 0.016), (5.7, 0.1, 0.01));
    public static readonly Material Glass = new((1, 1, 0.14), (2.32, 0.45, 0.08), (3.85, 0.2, 0.05));
    public static readonly Material Metal = new((1, 1, 0.30), (1.51, 0.7, 0.25), (2.41, 0.5, 0.17), (3.37, 0.3, 0.1), (4.6, 0.12, 0.07));
    public static readonly Material Bell = new((1, 1, 0.55), (2, 0.22, 0.35), (2.76, 0.3, 0.22), (5.4, 0.08, 0.09));
    public static readonly Material Rubber = new((1, 1, 0.07), (1.6, 0.35, 0.04));

    /// <param name="bright">1 as it is; less for a softer mallet.</param>
    public float[] Struck(double hertz, double bright = 1, double ring = 1, double bend = 0)
    {
        var seconds = Tones.Max(tone => tone.Seconds) * ring * 7;
        return Wave.Make(seconds, time =>
        {
            // A bend lets the pitch glide in from above or below, as of something that gives way.
            var turns = hertz * (time + bend * 0.03 * (1 - Math.Exp(-time / 0.03)));
            var sum = 0.0;
            for (var i = 0; i < Tones.Length; i++)
            {
                var (ratio, level, decay) = Tones[i];
                if (hertz * ratio > 15000) continue;
                sum += level * Math.Pow(bright, i) * Math.Exp(-time / (decay * ring)) * Math.Sin(Math.Tau * ratio * turns);
            }

            return sum * Wave.Smooth(time / 0.0012);
        });
    }
}
