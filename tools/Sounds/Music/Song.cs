namespace Rollendra.Tools.Sounds.Music;

/// <summary>A piece of music that is played in a loop.</summary>
/// <param name="Swing">How late every second step comes, as a fraction of a step.</param>
public sealed record Song(string Name, double StepsPerMinute, int StepsPerBar, double Swing, params Passage[] Passages)
{
    /// <summary>The folder for a chapter's music, which belongs to the campaign.</summary>
    public const string OfCampaign = "Campaigns/Colors";

    /// <summary>In seconds. Each note is late by a random time up to this one, because nobody plays as exactly as a clock.</summary>
    private const double Loose = 0.006;

    /// <summary>Relative to the assets folder.</summary>
    public string Folder { get; init; } = "sounds/music";

    public (float[] Left, float[] Right) Render()
    {
        var step = 60 / StepsPerMinute;
        var frames = Wave.Frames(Passages.Sum(passage => passage.Bars) * StepsPerBar * step);
        var (left, right) = (new float[frames], new float[frames]);
        var dice = new Dice(Name.Length);

        // Making a note takes far longer than mixing it, so equal notes at the same place in a bar are made only once.
        var made = new Dictionary<(Instrument, double Hertz, int Length, int Place), float[]>();
        foreach (var (part, at, length, hertz) in Notes())
        {
            var place = at % StepsPerBar;
            if (!made.TryGetValue((part.Play, hertz, length, place), out var sound))
                made[(part.Play, hertz, length, place)] = sound =
                    part.Play(hertz, length * step, place == 0 ? 1 : at % 2 == 0 ? 0.88 : 0.74);

            var time = (at + (at % 2 == 1 ? Swing : 0)) * step + dice.Between(0, Loose);
            var level = part.Level * dice.Near(0.06);
            left.WithAround(sound, time, level * Math.Sqrt(1 - part.Side));
            right.WithAround(sound, time, level * Math.Sqrt(1 + part.Side));
        }

        return (left, right);
    }

    private IEnumerable<(Part Part, int At, int Length, double Hertz)> Notes()
    {
        var start = 0;
        foreach (var passage in Passages)
        {
            foreach (var part in passage.Parts)
                foreach (var (at, length, hertz) in Read(part, passage.Bars))
                    yield return (part, start + at, length, hertz * Math.Pow(2, passage.Shift / 12.0));
            start += passage.Bars * StepsPerBar;
        }
    }

    private IEnumerable<(int At, int Length, double Hertz)> Read(Part part, int count)
    {
        var bars = part.Notes.Split('|').Select(bar => bar.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries)).ToArray();
        if (Array.Find(bars, bar => bar.Length != StepsPerBar) is { } wrong)
            throw new FormatException($"{Name}: a bar has {wrong.Length} steps: {string.Join(' ', wrong)}");

        var steps = Enumerable.Range(0, count).SelectMany(bar => bars[bar % bars.Length]).ToArray();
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
