/*
 * Composes a looped song as data: five tunes of eight bars and three accompaniments, which Song
 * joins into eleven passages, 88 bars or about 182 seconds. On hands a tune's chords to Tango,
 * Running or Sneaking, where Part.Over turns step numbers into notes for each chord, and then adds
 * the melody. An unknown chord therefore throws as soon as Song is read, but a melody stays text
 * until Song.Render, which throws if a bar hasn't exactly eight steps.
 */
using static Rollendra.Tools.Sounds.Music.Instruments;

namespace Rollendra.Tools.Sounds.Music.Colors;

/// <summary>Red: a tango on tiptoe between the blades. In its bright part the chords of the first chapter come back.</summary>
public static class RedSong
{
    private static readonly Tune verse = new("Dm|Dm|Gm|A7|Dm|Bb|Gm|A", """
        a4 . . d5 . . f5 . | e5 d5 c#5 d5 a4 . - . | bb4 . . d5 . . g5 . | e5 . . c#5 . . a4 . |
        f5 . . a5 . . f5 . | f5 e5 d5 . bb4 . d5 . | g5 . . f5 . . d5 . | e5 . . . . . - .
        """);

    private static readonly Tune answer = new("Dm|D7|Gm|C7|F|Bb|A7|Dm", """
        a4 . . d5 . . f5 . | f#5 . . a5 . . c5 . | bb4 . . d5 . . g5 . | g5 f5 e5 . c5 . bb4 . |
        a4 . . c5 . . f5 . | d5 . . f5 . . bb5 . | a5 . g5 . e5 . c#5 . | d5 . . . - . - .
        """);

    private static readonly Tune home = new("F|C/E|Dm|Am|Bb|F/A|Gm7|A7", """
        a4 . c5 . f5 . . . | e5 . . . g5 . c5 . | d5 . f5 . a5 . . . | e5 . . . . . - . |
        d5 . f5 . bb5 . . . | a5 . . . f5 . c5 . | bb4 . d5 . g5 . f5 . | e5 . . . c#5 . - .
        """);

    /// <summary>
    /// Without dots, each note lasts one step. The Reed shows it, blowing for only 0.26 + 0.04
    /// seconds; the Marimba rings as long as its pitch decides.
    /// </summary>
    private static readonly Tune tiptoe = new("Gm|Dm|Edim|A7|Gm|Dm|Bb7|A", """
        g5 - g5 - d5 - bb4 - | f5 - f5 - d5 - a4 - | e5 - g5 - bb5 - g5 - | a5 - - g5 e5 - - - |
        bb5 - a5 - g5 - d5 - | a5 - g5 - f5 - d5 - | d5 - f5 - ab5 - f5 - | e5 - c#5 - a4 - - -
        """);

    /// <summary>
    /// Dots carry on across a bar line: the first a5 has one in its own bar and four in the next,
    /// so it counts as six steps.
    /// </summary>
    private static readonly Tune lurking = new("Dm|Dm/C|Bbmaj7|Asus|Dm|Dm/C|Gm7|A", """
        - - - - - - a5 . | . . . . - - - - | - - - - - - f5 . | e5 . . . - - - - |
        - - - - - - a5 . | . . d5 . . . - - | - - - - - - bb4 . | a4 . . . . . - -
        """);

    /// <summary>
    /// Moved shifts the whole passage with its accompaniment, so -5 turns Dm into Am.
    /// </summary>
    public static Song Song => new("theme-red", 232, 8, 0,
        verse.On(Reed, 0.26, Tango),
        answer.On(Reed, 0.26, Tango),
        tiptoe.On(Marimba, 0.55, Sneaking),
        home.On(Kalimba, 0.55, Running),
        lurking.On(Glockenspiel, 0.2, Sneaking),
        verse.On(Pluck, 0.62, Running),
        home.On(Ocarina, 0.27, Tango),
        lurking.Without(Running).And(Part.Over(lurking.Chords, "3 . . . . . . .", 4, Reed, 0.12, -0.3)),
        verse.On(Marimba, 0.58, Tango).Moved(-5),
        answer.On(MusicBox, 0.38, Sneaking).Moved(-5),
        tiptoe.On(Reed, 0.26, Running))
    { Folder = Song.OfCampaign };

    /// <summary>
    /// Step 4 depends on the chord: over Dm it's the root an octave up, so 2+3+4 gives f3, a3 and
    /// d4, but over D7 it's the seventh, c4.
    /// </summary>
    private static Part[] Tango(string chords) =>
    [
        Part.Over(chords, "- - - 2+3+4 2+3+4 - 2+3+4 -", 3, Pluck, 0.19, 0.4),
        Part.Over(chords, "0 . . 3 4 . 3 .", 2, Bass, 0.38, 0),
        new(Brush, 0.16, -0.4, "- - - c4 - - c4 - | - - - c4 - - c4 c4"),
        new(Drum, 0.28, 0, "c2 - - - c2 - - -"),
    ];

    private static Part[] Running(string chords) =>
    [
        Part.Over(chords, "4 3 1 4 3 1 5 3", 3, Marimba, 0.26, 0.4),
        Part.Over(chords, "0 . . 0 . . 0 .", 2, Bass, 0.36, 0),
        new(Shaker, 0.22, -0.5, "c4 c4 c4 c4 c4 c4 c4 c4"),
        new(Drum, 0.26, 0, "c2 - - c2 - - c2 -"),
    ];

    private static Part[] Sneaking(string chords) =>
    [
        Part.Over(chords, "1 - 3 - 4 - 3 -", 3, Pluck, 0.32, 0.35),
        Part.Over(chords, "0 . - - - - 0 -", 2, Bass, 0.42, 0),
        Part.Over(chords, "1+2+3 . . . . . . .", 3, Pad, 0.1, -0.3),
        new(Woodblock, 0.11, -0.5, "- - - - - - - - | - - - d5 d5 - a4 -"),
    ];
}
