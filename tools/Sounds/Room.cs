namespace Rollendra.Tools.Sounds;

/// <summary>The reverb of a small, friendly room, for the left and the right ear.</summary>
public static class Room
{
    private static readonly int[] lines = [1426, 1781, 1973, 2267, 2473, 2687, 2843, 3119];
    private const float Return = 0.72f;
    private const double Soft = 4500;

    /// <summary>Plays the loop twice, so that the reverb of its end goes on into its beginning.</summary>
    public static (float[] Left, float[] Right) Answer(float[] left, float[] right)
    {
        var frames = left.Length;
        var delays = lines.Select(length => new float[length]).ToArray();
        var damped = new float[lines.Length];
        var (outLeft, outRight) = (new float[frames], new float[frames]);
        var soften = (float)(1 - Math.Exp(-Math.Tau * Soft / Wave.Frequency));
        var heard = new float[lines.Length];

        for (var i = 0; i < 2 * frames; i++)
        {
            var at = i % frames;
            var sum = 0f;
            for (var line = 0; line < lines.Length; line++)
            {
                damped[line] += soften * (delays[line][i % lines[line]] - damped[line]);
                sum += heard[line] = damped[line];
            }

            // Every delay line feeds all others equally, which makes the reverb dense.
            for (var line = 0; line < lines.Length; line++)
                delays[line][i % lines[line]] = (line % 2 == 0 ? left[at] : right[at]) + Return * (heard[line] - 2f / lines.Length * sum);

            outLeft[at] = 0.3f * (heard[0] + heard[2] - heard[4] - heard[6]);
            outRight[at] = 0.3f * (heard[1] + heard[3] - heard[5] - heard[7]);
        }

        return (outLeft.HighPass(180), outRight.HighPass(180));
    }
}
