namespace Rollendra.Tools.Sounds.Music;

/// <summary>
/// What one instrument plays. "|" separates bars, and spaces separate their steps: a note (or several, joined by "+"), a dot that holds
/// the last note, or a dash for silence. A part that is shorter than its passage is repeated.
/// </summary>
/// <param name="Side">From -1, left, to 1, right.</param>
public sealed record Part(Instrument Play, double Level, double Side, string Notes)
{
    /// <summary>
    /// Plays the same steps over every chord. A step is the number of a note in the chord: 0 is the bass, 1 the root, and so on upwards.
    /// Numbers beyond the chord's last note go on in the next octave.
    /// </summary>
    public static Part Over(string chords, string steps, int octave, Instrument play, double level, double side)
    {
        var bars = chords.Split('|')
            .Select(bar => string.Join(' ', steps.Split(' ').Select(step => Note(step, Pitch.Chord(bar.Trim()), octave))));
        return new Part(play, level, side, string.Join('|', bars));
    }

    private static string Note(string step, int[] chord, int octave)
    {
        if (step is "." or "-") return step;
        return string.Join('+', step.Split('+').Select(degree => $"{Key(int.Parse(degree), chord) + 12 * octave}"));
    }

    private static int Key(int degree, int[] chord)
    {
        if (degree == 0) return chord[0];
        var tones = chord.Length - 1;
        return chord[1 + (degree - 1) % tones] + 12 * ((degree - 1) / tones);
    }
}
