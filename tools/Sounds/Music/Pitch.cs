namespace Rollendra.Tools.Sounds.Music;

/// <summary>Reads notes like "f#5" and chords like "Em7".</summary>
public static class Pitch
{
    private static readonly Dictionary<char, int> steps =
        new() { ['c'] = 0, ['d'] = 2, ['e'] = 4, ['f'] = 5, ['g'] = 7, ['a'] = 9, ['b'] = 11 };

    public static double Hertz(string note) => Hertz(Key(note[..^1]) + 12 * (note[^1] - '0'));

    /// <param name="key">Half tones from the lowest c; a4 is 57.</param>
    public static double Hertz(int key) => 440 * Math.Pow(2, (key - 57) / 12.0);

    /// <summary>The chord's bass, then its notes from the root upwards. In "C/G", the bass is the g; otherwise it's the root.</summary>
    public static int[] Chord(string name)
    {
        var parts = name.Split('/');
        var length = parts[0].Length > 1 && parts[0][1] is '#' or 'b' ? 2 : 1;
        var root = Key(parts[0][..length].ToLowerInvariant());
        int[] intervals = parts[0][length..] switch
        {
            "" => [0, 4, 7],
            "m" => [0, 3, 7],
            "7" => [0, 4, 7, 10],
            "m7" => [0, 3, 7, 10],
            "maj7" => [0, 4, 7, 11],
            "sus" => [0, 5, 7],
            "dim" => [0, 3, 6],
            var other => throw new ArgumentException($"Unknown chord [{name}]: {other}"),
        };
        var bass = parts.Length > 1 ? Key(parts[1].ToLowerInvariant()) : root;
        return [bass, .. intervals.Select(interval => root + interval)];
    }

    private static int Key(string name) => steps[name[0]] + (name.Length > 1 ? name[1] == '#' ? 1 : -1 : 0);
}
