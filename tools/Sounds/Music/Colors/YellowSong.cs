/*
 * Composes a looped song of eleven passages from five tunes, each with eight chords and eight
 * bars. A tune passes its chords to Ticking, Whirring or Swinging, gets the accompaniment back as
 * parts, and puts its melody on top. The number of chords sets the length of the passage, so a
 * melody with more bars would be cut and one with fewer repeated. At 240 steps a minute a bar
 * takes two seconds, and the whole song 176.
 */
using static Rollendra.Tools.Sounds.Music.Instruments;

namespace Rollendra.Tools.Sounds.Music.Colors;

/// <summary>Yellow: a music box in a clockmaker's shop, where something always ticks.</summary>
public static class YellowSong
{
    private static readonly Tune verse = new("A|E/G#|F#m|C#m|D|A/C#|Bm7|E", """
        e5 a5 e5 c#5 e5 - a4 - | b4 e5 b4 g#4 b4 - e5 - | c#5 f#5 a5 f#5 c#5 - f#5 - | e5 - g#5 - e5 . - - |
        f#5 a5 f#5 d5 f#5 - a5 - | e5 a5 e5 c#5 a4 - c#5 - | d5 - f#5 - a5 - f#5 d5 | e5 . b4 . g#4 . - -
        """);

    private static readonly Tune answer = new("A|E/G#|F#m|A7|D|Dm|E7|A", """
        e5 a5 e5 c#5 e5 - a4 - | b4 e5 b4 g#4 b4 - e5 - | c#5 f#5 a5 f#5 c#5 - a5 - | g5 - e5 - c#5 . - - |
        d5 f#5 a5 f#5 d6 - a5 - | f5 - a5 - f5 - d5 - | e5 - g#5 - b5 - g#5 - | a5 . . . - - - -
        """);

    private static readonly Tune chimes = new("D|E|C#m|F#m|Bm|E|Amaj7|A7", """
        f#5 . . . a5 . . . | g#5 . . . b4 . . . | e5 . . . g#5 . . . | f#5 . . . c#5 . . . |
        d5 . . . f#5 . b5 . | g#5 . . . e5 . d5 . | c#5 . . . e5 . g#5 . | g5 . . . . . - -
        """);

    private static readonly Tune cogs = new("F#m|B7|E|C#m|F#m|B7|Esus|E7", """
        a5 - - f#5 - - c#5 - | d#5 - f#5 - a5 . - - | g#5 - - e5 - - b4 - | c#5 - e5 - g#5 . - - |
        a5 g#5 f#5 - c#5 - f#5 - | b5 a5 f#5 - d#5 - f#5 - | e5 . . . a5 . . . | g#5 . e5 . d5 . b4 .
        """);

    /// <summary>
    /// Two silent bars follow the first phrase, where only the accompaniment is heard. They must
    /// stay written out as dashes, or the later notes would move to other chords.
    /// </summary>
    private static readonly Tune noon = new("Dmaj7|A/C#|Bm7|F#m7|Dmaj7|A/C#|Bm7|Esus", """
        f#5 . d5 . e5 . a4 . | . . . . - - - - | - - - - - - - - | - - - - - - - - |
        a4 . e5 . f#5 . d5 . | c#5 . . . - - - - | - - - - - - - - | b4 . . . . . . .
        """);

    /// <summary>
    /// The second noon has no melody; its MusicBox answers from the chords instead, with c#5 and a4
    /// over Dmaj7.
    /// </summary>
    public static Song Song => new("theme-yellow", 240, 8, 0,
        verse.On(MusicBox, 0.4, Ticking),
        answer.On(MusicBox, 0.4, Ticking),
        chimes.On(Reed, 0.22, Whirring),
        noon.On(Glockenspiel, 0.22, Swinging),
        cogs.On(Marimba, 0.55, Ticking),
        answer.On(Pluck, 0.6, Whirring),
        chimes.On(MusicBox, 0.38, Swinging),
        verse.On(Kalimba, 0.5, Ticking).Moved(-7),
        answer.On(Ocarina, 0.26, Whirring).Moved(-7),
        noon.Without(Ticking).And(Part.Over(noon.Chords, "- - - 4 - 3 - -", 4, MusicBox, 0.2, -0.3)),
        cogs.On(Reed, 0.24, Whirring))
    { Folder = Song.OfCampaign };

    /// <summary>
    /// A part has only one side, so the clock needs two: e5 on the left and a4 on the right take
    /// turns every half second. Woodblock follows the pitch, so Moved(-7) lowers the ticks too, e5
    /// to a4.
    /// </summary>
    private static Part[] Ticking(string chords) =>
    [
        Part.Over(chords, "1 - 3 - 2 - 3 -", 3, Pluck, 0.36, 0.35),
        Part.Over(chords, "0 . - - 0 . - -", 2, Bass, 0.42, 0),
        new(Woodblock, 0.13, -0.55, "e5 - - - e5 - - -"),
        new(Woodblock, 0.13, 0.55, "- - a4 - - - a4 -"),
    ];

    /// <summary>
    /// Step 5 is the third an octave up over a triad, c#5 for A, but the upper root over a seventh
    /// chord, e4 for E7. The Shaker's second bar, with its two gaps, comes in every other bar.
    /// </summary>
    private static Part[] Whirring(string chords) =>
    [
        Part.Over(chords, "1 3 4 1 3 4 5 4", 3, Marimba, 0.25, 0.35),
        Part.Over(chords, "0 . . 0 . . 3 .", 2, Bass, 0.36, 0),
        new(Shaker, 0.22, -0.5, "c4 c4 c4 c4 c4 c4 c4 c4 | c4 c4 c4 c4 c4 - c4 -"),
        new(Drum, 0.24, 0, "c2 - - - c2 - - -"),
    ];

    private static Part[] Swinging(string chords) =>
    [
        Part.Over(chords, "1 . . . 3+5 . . .", 3, Kalimba, 0.24, 0.3),
        Part.Over(chords, "0 . . . . . . .", 2, Bass, 0.32, 0),
        Part.Over(chords, "1+2+3 . . . . . . .", 3, Pad, 0.12, -0.3),
        new(Woodblock, 0.09, 0.5, "e5 - - - a4 - - -"),
    ];
}
