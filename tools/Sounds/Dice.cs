namespace Rollendra.Tools.Sounds;

/// <summary>Small differences between variants; the same ones every time the program runs.</summary>
public sealed class Dice(int seed)
{
    private readonly Random random = new(seed);

    public double Between(double least, double most) => least + (most - least) * random.NextDouble();

    /// <summary>A factor around 1.</summary>
    public double Near(double spread) => Between(1 - spread, 1 + spread);

    public float[] Noise(double seconds) => Wave.Make(seconds, _ => Between(-1, 1));
}
