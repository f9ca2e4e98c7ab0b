namespace Rollendra.Tools.Sounds;

/// <summary>A filter whose frequency may change during the sound.</summary>
/// <param name="width">The width of the band: 1 is about one and a half octaves, and small values make the sound ring.</param>
public sealed class Filter(double hertz, double width = 1.414)
{
    private double first, second;

    public float[] Low(float[] wave) => Run(wave, _ => hertz, (_, _, low) => low);

    public float[] High(float[] wave) => Run(wave, _ => hertz, (input, band, low) => input - width * band - low);

    public float[] Band(float[] wave) => Run(wave, _ => hertz, (_, band, _) => width * band);

    public static float[] MovingBand(float[] wave, double width, Func<double, double> hertzAt) =>
        new Filter(0, width).Run(wave, hertzAt, (_, band, _) => width * band);

    private float[] Run(float[] wave, Func<double, double> hertzAt, Func<double, double, double, double> choose)
    {
        var output = new float[wave.Length];
        for (var i = 0; i < wave.Length; i++)
        {
            var pitch = Math.Tan(Math.PI * Math.Clamp(hertzAt((double)i / Wave.Frequency), 5, 20000) / Wave.Frequency);
            var band = (first + pitch * (wave[i] - second)) / (1 + pitch * (pitch + width));
            var low = second + pitch * band;
            first = 2 * band - first;
            second = 2 * low - second;
            output[i] = (float)choose(wave[i], band, low);
        }

        return output;
    }
}
