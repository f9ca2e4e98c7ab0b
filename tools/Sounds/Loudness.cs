namespace Rollendra.Tools.Sounds;

/// <summary>Measures how loud something seems, after the way broadcasters do it.</summary>
public static class Loudness
{
    /// <summary>In seconds. The ear averages over about this time, so shorter sounds seem softer than their peaks suggest.</summary>
    private const double Window = 0.2;

    /// <summary>The loudness of the loudest moment, in decibels relative to full scale.</summary>
    public static double Of(params float[][] channels) =>
        Decibels(channels.Select(Moments).Aggregate((a, b) => [.. a.Zip(b, (x, y) => x + y)]).Max());

    /// <summary>The mean loudness of a piece of music, without its pauses.</summary>
    public static double OfMusic(params float[][] channels)
    {
        var moments = channels.Select(Moments).Aggregate((a, b) => [.. a.Zip(b, (x, y) => x + y)]);
        var gate = moments.Average() / 10;
        return Decibels(moments.Where(moment => moment > gate).Average());
    }

    public static double Peak(params float[][] channels) => 20 * Math.Log10(channels.Max(channel => channel.Max(Math.Abs)));

    private static double[] Moments(float[] wave)
    {
        var heard = Weighted(wave);
        var window = Wave.Frames(Window);
        var step = window / 4;
        var moments = new double[Math.Max(1, heard.Length / step)];
        for (var i = 0; i < moments.Length; i++)
            for (var at = i * step; at < Math.Min(i * step + window, heard.Length); at++)
                moments[i] += heard[at] * heard[at] / (double)window;
        return moments;
    }

    /// <summary>The ear hears little of the lowest tones, and more of those above 1.5 kHz.</summary>
    private static float[] Weighted(float[] wave)
    {
        var high = wave.HighPass(1700);
        var heard = wave.HighPass(60);
        for (var i = 0; i < heard.Length; i++) heard[i] += 0.58f * high[i];
        return heard;
    }

    private static double Decibels(double power) => 10 * Math.Log10(Math.Max(power, 1e-12));
}
