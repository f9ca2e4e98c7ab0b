namespace Rollendra.Tools.Sounds;

/// <summary>Ways to shape a sound, which is a plain row of samples, one channel.</summary>
public static class Wave
{
    public const int Frequency = 48000;

    public static int Frames(double seconds) => (int)Math.Round(seconds * Frequency);

    /// <summary>Samples from a function of time in seconds.</summary>
    public static float[] Make(double seconds, Func<double, double> sample)
    {
        var wave = new float[Frames(seconds)];
        for (var i = 0; i < wave.Length; i++) wave[i] = (float)sample((double)i / Frequency);
        return wave;
    }

    /// <summary>Changes a sample by a factor that depends on the time in seconds.</summary>
    public static float[] Shape(this float[] wave, Func<double, double> factor)
    {
        for (var i = 0; i < wave.Length; i++) wave[i] *= (float)factor((double)i / Frequency);
        return wave;
    }

    public static float[] Gain(this float[] wave, double factor) => wave.Shape(_ => factor);

    /// <summary>Starts and ends in silence, so that nothing clicks.</summary>
    public static float[] Fade(this float[] wave, double inSeconds, double outSeconds)
    {
        var length = (double)wave.Length / Frequency;
        return wave.Shape(time => Smooth(time / inSeconds) * Smooth((length - time) / outSeconds));
    }

    public static double Smooth(double part) => part >= 1 ? 1 : part <= 0 ? 0 : part * part * (3 - 2 * part);

    /// <summary>Adds a second sound at a point in time; the longer one decides the length.</summary>
    public static float[] With(this float[] wave, float[] other, double at = 0)
    {
        var start = Frames(at);
        if (wave.Length < start + other.Length) Array.Resize(ref wave, start + other.Length);
        for (var i = 0; i < other.Length; i++) wave[start + i] += other[i];
        return wave;
    }

    /// <summary>Adds a second sound to a loop. What goes beyond the loop's end continues at its beginning.</summary>
    public static float[] WithAround(this float[] loop, float[] other, double at, double level = 1)
    {
        var start = Frames(at);
        for (var i = 0; i < other.Length; i++) loop[(start + i) % loop.Length] += other[i] * (float)level;
        return loop;
    }

    public static float[] LowPass(this float[] wave, double hertz) => new Filter(hertz).Low(wave);

    public static float[] HighPass(this float[] wave, double hertz) => new Filter(hertz).High(wave);

    public static float[] BandPass(this float[] wave, double hertz, double width = 1) => new Filter(hertz, width).Band(wave);

    /// <summary>Filters a loop without leaving a seam, by filtering two rounds of it and keeping the second.</summary>
    public static float[] Around(this float[] loop, Func<float[], float[]> filter) => filter([.. loop, .. loop])[loop.Length..];
}
