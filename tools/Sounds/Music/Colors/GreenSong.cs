/*
 * Pairs five eight-bar tunes with three accompaniments to make the green theme. The bars have
 * eight steps, as the 8 passed to Song says, and each tune carries its own chords. On hands a tune
 * to an instrument and names Strolling, Skipping or Resting, which build the parts beneath it from
 * those chords. The same tune can therefore return in another color without being written again.
 */
using static Rollendra.Tools.Sounds.Music.Instruments;

namespace Rollendra.Tools.Sounds.Music.Colors;

/// <summary>Green: a clay flute whistles its way through the wood, skipping, with a small guitar beside it.</summary>
public static class GreenSong
{
    private static readonly Tune verse = new("D|G|D|A|Bm|G|Em7|A", """
        f#5 . a5 f#5 d5 . - a4 | b4 d5 g5 . f#5 . e5 d5 | f#5 . . e5 d5 . a4 . | c#5 . e5 . . . - . |
        d5 . f#5 d5 b4 . - b4 | d5 g5 b5 . a5 . g5 . | g5 . . f#5 e5 . d5 . | e5 . . . - . - .
        """);

    /// <summary>
    /// Shares its first two bars with the verse, but settles on D where the verse stops on A.
    /// </summary>
    private static readonly Tune answer = new("D|G|D|F#m|G|A7|D|D", """
        f#5 . a5 f#5 d5 . - a4 | b4 d5 g5 . f#5 . g5 b5 | a5 . . f#5 d5 . f#5 . | a5 . c#5 . . . - . |
        b4 . d5 . g5 . b5 . | a5 . g5 . e5 . c#5 . | d5 . . . . . - . | - . - . - . - .
        """);

    private static readonly Tune meadow = new("G|A|F#m|Bm|Em|A|D|D7", """
        b5 . . . a5 . g5 . | e5 . . . . . - e5 | a5 . . . f#5 . e5 . | d5 . . . . . - d5 |
        g5 . . . f#5 . e5 . | c#5 . e5 . a5 . g5 . | f#5 . . . . . - . | - . a4 . c5 . d5 .
        """);

    private static readonly Tune thicket = new("Bm|F#m|G|D|Em|Bm|C|A", """
        - b4 d5 f#5 - f#5 e5 d5 | c#5 . a4 . - . - . | - g4 b4 d5 - d5 e5 g5 | f#5 . d5 . - . - . |
        - e5 g5 b5 - b5 a5 g5 | f#5 . d5 . b4 . - . | c5 . e5 . g5 . e5 . | a5 . . . e5 . c#5 .
        """);

    /// <summary>
    /// Bars 2, 4 and 7 have no melody notes, which leaves the calls standing alone over the
    /// accompaniment.
    /// </summary>
    private static readonly Tune cuckoo = new("Gmaj7|D/F#|Em7|D|Gmaj7|D/F#|Em7|Asus", """
        - . - . b5 . g5 . | - . - . - . - . | - . - . g5 . e5 . | - . - . - . - . |
        - . - . d5 . b4 . | - . - . a5 . f#5 . | - . - . - . - . | e5 . . . . . - .
        """);

    /// <summary>
    /// Eleven sections of eight bars. The thicket comes last because its final A leads back to the
    /// verse's D. Verse and answer are both moved by -7 when they return as a pair; moving only one
    /// would break the link between them.
    /// </summary>
    public static Song Song => new("theme-green", 224, 8, 0.26,
        verse.On(Ocarina, 0.3, Strolling),
        answer.On(Ocarina, 0.3, Strolling),
        meadow.On(Kalimba, 0.55, Skipping),
        cuckoo.On(Ocarina, 0.22, Resting),
        thicket.On(Marimba, 0.55, Strolling),
        verse.On(Pluck, 0.6, Skipping),
        meadow.On(Ocarina, 0.28, Resting),
        verse.On(Marimba, 0.55, Strolling).Moved(-7),
        answer.On(Reed, 0.24, Skipping).Moved(-7),
        cuckoo.On(Glockenspiel, 0.18, Strolling),
        thicket.On(Ocarina, 0.28, Skipping))
    { Folder = Song.OfCampaign };

    /// <summary>
    /// The woodblock answers only at the end of every second bar, on steps 7 and 8. Its pattern and
    /// the shaker's are fixed, while pluck and bass follow the chords.
    /// </summary>
    private static Part[] Strolling(string chords) =>
    [
        Part.Over(chords, "- - 2+3+4 - - 2+3+4 2+3+4 -", 3, Pluck, 0.2, 0.4),
        Part.Over(chords, "0 . . - 3 . - -", 2, Bass, 0.44, 0),
        new(Shaker, 0.24, -0.5, "c4 - c4 c4 c4 - c4 c4"),
        new(Woodblock, 0.1, 0.55, "- - - - - - - - | - - - - - - a5 e5"),
    ];

    /// <summary>
    /// The bass walks on the odd steps, and the marimba's gaps on 1, 4 and 7 give the skip.
    /// </summary>
    private static Part[] Skipping(string chords) =>
    [
        Part.Over(chords, "- 3 4 - 5 3 - 4", 3, Marimba, 0.26, 0.4),
        Part.Over(chords, "0 . 2 . 3 . 2 .", 2, Bass, 0.36, 0),
        new(Brush, 0.17, -0.4, "- - c4 - - - c4 - | - - c4 - - - c4 c4"),
        new(Drum, 0.26, 0, "c2 - - - c2 - - -"),
    ];

    /// <summary>
    /// Leaves out percussion and lets bass and pad sound once a bar, so that only the plucked notes
    /// keep time.
    /// </summary>
    private static Part[] Resting(string chords) =>
    [
        Part.Over(chords, "1 . 3 4 5 . 4 .", 3, Pluck, 0.3, 0.35),
        Part.Over(chords, "0 . . . . . . .", 2, Bass, 0.32, 0),
        Part.Over(chords, "1+2+3 . . . . . . .", 3, Pad, 0.1, -0.3),
    ];
}
