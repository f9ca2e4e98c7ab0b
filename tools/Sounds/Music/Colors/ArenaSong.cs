/*
 * Holds five eight-bar tunes and three accompaniments, and combines them into the arena theme.
 * Each tune pairs a line of chords with a melody of one bar per chord and eight steps per bar. On
 * joins a tune with an instrument and one of the methods Gallop, Scuffle or Stalking, which turn a
 * chord line into parts. Variety comes from new pairings, so editing a tune changes it wherever it
 * returns.
 */
using static Rollendra.Tools.Sounds.Music.Instruments;

namespace Rollendra.Tools.Sounds.Music.Colors;

/// <summary>The arenas: a circus gallop, for a brawl that nobody takes amiss.</summary>
public static class ArenaSong
{
    private static readonly Tune verse = new("C|Am|Dm|G7|C|Am|D7|G", """
        e5 g5 e5 c5 g4 - c5 - | e5 a5 e5 c5 a4 - - - | f5 a5 f5 d5 a4 - d5 - | g5 - f5 - d5 - b4 - |
        e5 g5 c6 g5 e5 - g5 - | a5 - e5 - c5 - e5 - | d5 f#5 a5 f#5 d5 - c5 - | b4 - d5 - g5 . - -
        """);

    /// <summary>
    /// Closes what the verse leaves open: the verse stops on G, this ends at home on C.
    /// </summary>
    private static readonly Tune answer = new("C|C7|F|Fm|C/G|A7|G7|C", """
        e5 g5 e5 c5 g4 - c5 - | e5 g5 bb5 g5 e5 - - - | f5 a5 f5 c5 a4 - c5 - | f5 - ab5 - f5 - c5 - |
        e5 - g5 - c6 - g5 - | a5 - g5 - e5 - c#5 - | d5 e5 f5 - b4 - d5 - | c5 . - - c5 - - -
        """);

    private static readonly Tune chase = new("Am|E7|Am|E7|F|C|D7|G7", """
        a4 . . c5 e5 . a5 . | g#5 . . e5 b4 . - . | a4 . . c5 e5 . a5 . | b5 . . g#5 e5 . - . |
        a5 . f5 . c5 . f5 . | g5 . e5 . c5 . e5 . | f#5 . d5 . a5 . f#5 . | g5 - g5 - f5 - d5 -
        """);

    private static readonly Tune trio = new("F|F|Gm|C7|Gm|C7|F|G7", """
        a4 . . . c5 . . . | f5 . . . e5 . f5 . | g5 . . . d5 . . . | e5 . . . . . - . |
        bb4 . . . d5 . . . | g5 . . . e5 . c5 . | f5 . . . a5 . . . | g5 . . . - . - .
        """);

    private static readonly Tune circling = new("Am|G|F|E|Am|G|F|G", """
        - - - - e5 - a5 - | - - - - - - - - | - - - - c5 - f5 - | e5 - - - - - - - |
        - - - - e5 - a5 - | - - - - d5 - g5 - | - - - - c5 - f5 - | g4 a4 b4 c5 d5 e5 f5 -
        """);

    /// <summary>
    /// Fourteen sections of eight bars make 112 bars. Mastering filters the song as a loop, so the
    /// last section leads back into the first: the chase ends on G7, which pulls to the verse's C.
    /// Each read builds a new Song.
    /// </summary>
    public static Song Song => new("theme-arena", 296, 8, 0,
        verse.On(Marimba, 0.58, Gallop),
        answer.On(Marimba, 0.58, Gallop),
        chase.On(Reed, 0.26, Scuffle),
        trio.On(Ocarina, 0.28, Gallop),
        circling.On(Kalimba, 0.5, Stalking),
        verse.On(Pluck, 0.62, Scuffle),
        answer.On(Reed, 0.26, Gallop),
        trio.On(Glockenspiel, 0.22, Stalking),
        chase.On(Kalimba, 0.55, Gallop),
        circling.On(Ocarina, 0.26, Scuffle),
        verse.On(MusicBox, 0.36, Stalking).Moved(-5),
        answer.On(Ocarina, 0.28, Gallop).Moved(-5),
        trio.On(Reed, 0.24, Scuffle),
        chase.On(Marimba, 0.55, Stalking))
    { Folder = Song.OfCampaign };

    /// <summary>
    /// Bass on the odd steps and plucked chords on the even ones never meet, which makes the
    /// gallop. Brush and drum have fixed notes and ignore the chords.
    /// </summary>
    private static Part[] Gallop(string chords) =>
    [
        Part.Over(chords, "- 2+3+4 - 2+3+4 - 2+3+4 - 2+3+4", 3, Pluck, 0.17, 0.4),
        Part.Over(chords, "0 - 3 - 0 - 3 -", 2, Bass, 0.42, 0),
        new(Brush, 0.17, -0.4, "- - c4 - - - c4 - | - - c4 - - c4 c4 c4"),
        new(Drum, 0.3, 0, "c2 - - - c2 - - -"),
    ];

    /// <summary>
    /// Marimba and shaker fill all eight steps, while the drum strikes with the bass on steps 1, 4
    /// and 5.
    /// </summary>
    private static Part[] Scuffle(string chords) =>
    [
        Part.Over(chords, "1 3 4 3 5 3 4 3", 3, Marimba, 0.24, 0.4),
        Part.Over(chords, "0 . - 0 3 . 2 -", 2, Bass, 0.38, 0),
        new(Shaker, 0.24, -0.5, "c4 c4 c4 c4 c4 c4 c4 c4"),
        new(Drum, 0.28, 0, "c2 - - c2 c2 - - -"),
    ];

    /// <summary>
    /// Without a drum, the woodblock carries the pulse; its pattern of two bars fits an eight-bar
    /// tune four times.
    /// </summary>
    private static Part[] Stalking(string chords) =>
    [
        Part.Over(chords, "- - 2+3 - - - 3+4 -", 3, Pluck, 0.26, 0.35),
        Part.Over(chords, "0 . - - 3 . - -", 2, Bass, 0.42, 0),
        new(Woodblock, 0.12, -0.5, "g5 - d5 d5 g5 - d5 - | g5 - d5 d5 g5 - - -"),
    ];
}
