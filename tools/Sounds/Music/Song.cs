namespace Rollendra.Tools.Sounds.Music;

/// <summary>A piece that is played round and round.</summary>
/// <param name="Swing">How late every second step comes, in parts of a step.</param>
public sealed record Song(string Name, double StepsPerMinute, int StepsPerBar, int Bars, double Swing, params Part[] Parts)
{
    /// <summary>Of the assets. The music of a chapter lies with its campaign.</summary>
    public string Folder { get; init; } = "sounds/music";

    /// <summary>Nobody plays like a clock.</summary>
    private const double Loose = 0.006;

    public (float[] Left, float[] Right) Render()
    {
        var step = 60 / StepsPerMinute;
        var (left, right) = (new float[Wave.Frames(Bars * StepsPerBar * step)], new float[Wave.Frames(Bars * StepsPerBar * step)]);
        var dice = new Dice(Name.Length);
        foreach (var part in Parts)
        {
            foreach (var (at, length, note) in Read(part))
            {
                var time = (at + (at % 2 == 1 ? Swing : 0)) * step + dice.Between(0, Loose);
                var force = (at % StepsPerBar == 0 ? 1 : at % 2 == 0 ? 0.88 : 0.74) * dice.Near(0.06);
                var sound = part.Play(note, length * step, force).Gain(part.Level);
                left.WithAround([.. sound.Select(sample => sample * (float)Math.Sqrt(1 - part.Side))], time);
                right.WithAround([.. sound.Select(sample => sample * (float)Math.Sqrt(1 + part.Side))], time);
            }
        }

        return (left, right);
    }

    private IEnumerable<(int At, int Length, double Hertz)> Read(Part part)
    {
        var bars = part.Notes.Split('|').Select(bar => bar.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries)).ToArray();
        if (Array.Find(bars, bar => bar.Length != StepsPerBar) is { } wrong)
            throw new FormatException($"{Name}: a bar has {wrong.Length} steps: {string.Join(' ', wrong)}");

        var steps = Enumerable.Range(0, Bars).SelectMany(bar => bars[bar % bars.Length]).ToArray();
        for (var at = 0; at < steps.Length; at++)
        {
            if (steps[at] is "." or "-") continue;
            var length = 1;
            while (at + length < steps.Length && steps[at + length] == ".") length++;
            foreach (var note in steps[at].Split('+'))
                yield return (at, length, int.TryParse(note, out var key) ? Pitch.Hertz(key) : Pitch.Hertz(note));
        }
    }
}
