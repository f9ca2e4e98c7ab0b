/*
 * Builds two songs, Day and Night, from the same six tunes, so a change to a tune is heard in
 * both. Each tune has eight chords and eight bars of six steps, matching the 6 passed to Song.
 * Flowing, Dancing and Still turn a tune's chords into accompaniment, and Drops adds a sparse
 * glockenspiel to single sections. Day changes instruments and accompaniments; Night keeps to
 * Still and moves each section by -3.
 */
using static Rollendra.Tools.Sounds.Music.Instruments;

namespace Rollendra.Tools.Sounds.Music.Colors;

/// <summary>Blue: a slow waltz for kalimba, with bells like drops.</summary>
public static class BlueSong
{
    private static readonly Tune verse = new("F|C/E|Dm7|Bb|F/A|Bb|Gm7|C", """
        a4 . c5 . f5 . | e5 . . . c5 . | d5 . f5 . a5 . | f5 . . . d5 . |
        c5 . f5 . a5 . | bb5 . a5 . f5 . | g5 . . . d5 . | e5 . . . - .
        """);

    private static readonly Tune answer = new("F|C/E|Dm7|Bb|F/A|Gm7|C|F", """
        a4 . c5 . f5 . | e5 . . . g5 . | f5 . d5 . a4 . | bb4 . . . d5 . |
        c5 . f5 . a5 . | g5 . f5 . d5 . | e5 . c5 . e5 . | f5 . . . . .
        """);

    /// <summary>
    /// Many bars put notes on steps 1 and 4, splitting the bar in two against the three beats of
    /// the accompaniment.
    /// </summary>
    private static readonly Tune middle = new("Dm|Am|Bb|F|Gm|Dm|Bb|C", """
        a5 . . f5 . . | e5 . . c5 . . | d5 . f5 . bb5 . | a5 . . . c5 . |
        bb5 . . g5 . . | f5 . . d5 . . | d5 . f5 . g5 . | g5 . . . e5 .
        """);

    private static readonly Tune brook = new("Bb|F/A|Gm7|F|Eb|Bb|Gm7|C", """
        d5 f5 bb5 f5 d5 . | c5 f5 a5 f5 c5 . | bb4 d5 g5 . f5 d5 | c5 . . . - . |
        eb5 g5 bb5 g5 eb5 . | d5 f5 bb5 . a5 bb5 | g5 . f5 d5 bb4 . | c5 . . . - .
        """);

    /// <summary>
    /// The melody leaves long gaps, so the accompaniment and the added marble are heard through it.
    /// </summary>
    private static readonly Tune lake = new("Dm7|Bbmaj7|Fmaj7|Am7|Dm7|Bbmaj7|Csus|C", """
        - . - . a5 . | . . . . - . | - . - . e5 . | . . c5 . . . | - . - . f5 . | . . d5 . . . | g5 . . . . . | - . - . - .
        """);

    private static readonly Tune ending = new("Bb|C|Am7|Dm|Bb|C|F|C7", """
        d5 . . f5 . . | e5 . . g5 . . | c5 . . e5 . . | f5 . . . a4 . |
        bb4 . d5 . f5 . | g5 . e5 . c5 . | f5 . . . . . | - . g4 . bb4 .
        """);

    /// <summary>
    /// Twelve sections of eight bars. The last ends on C7, which leads back to the verse's F when
    /// the song starts over. Without takes only an accompaniment and no melody instrument, so that
    /// section leaves the tune out before the ending is played in full.
    /// </summary>
    public static Song Day => new("theme-blue", 196, 6, 0,
        verse.On(Kalimba, 0.6, Flowing),
        answer.On(Kalimba, 0.6, Flowing).And(Drops(answer)),
        middle.On(Ocarina, 0.26, Flowing),
        brook.On(Marimba, 0.55, Dancing),
        lake.On(Glockenspiel, 0.22, Still).And(new Part(Marbles, 0.09, 0.6, "- - - - - - | - - - - - - | - - - - - - | - - c4 - - -")),
        verse.On(Ocarina, 0.26, Dancing),
        answer.On(Marimba, 0.55, Dancing).And(Drops(answer)),
        middle.On(Pluck, 0.55, Still),
        ending.Without(Flowing).And(Drops(ending)),
        brook.On(Kalimba, 0.55, Flowing),
        middle.On(MusicBox, 0.36, Dancing),
        ending.On(Kalimba, 0.6, Flowing))
    { Folder = Song.OfCampaign };

    /// <summary>The same waltz as a lullaby, for the first track that lies in the dark.</summary>
    public static Song Night => new Song("theme-ember", 150, 6, 0,
        verse.On(MusicBox, 0.4, Still).Moved(-3),
        answer.On(MusicBox, 0.4, Still).Moved(-3),
        lake.On(Glockenspiel, 0.2, Still).Moved(-3),
        middle.On(Ocarina, 0.2, Still).Moved(-3),
        brook.On(Kalimba, 0.4, Still).Moved(-3),
        ending.On(Pluck, 0.5, Still).Moved(-3))
    { Folder = Song.OfCampaign };

    /// <summary>
    /// Takes its chords from the tune it is given, so pass the tune of the section it is added to,
    /// or the notes will clash. The single note on step 4 falls between the beats on 3 and 5.
    /// </summary>
    private static Part Drops(Tune tune) => Part.Over(tune.Chords, "- - - 3 - -", 5, Glockenspiel, 0.08, 0.5);

    private static Part[] Flowing(string chords) =>
    [
        Part.Over(chords, "1 . 3 . 4 3", 3, Marimba, 0.3, 0.35),
        Part.Over(chords, "0 . . . . .", 2, Bass, 0.42, 0),
        Part.Over(chords, "1+2+3 . . . . .", 4, Pad, 0.08, -0.25),
        new(Shaker, 0.22, -0.45, "- - c4 - c4 c4"),
        new(Drum, 0.2, 0, "c2 - - - - -"),
    ];

    /// <summary>
    /// Bass on step 1 and chords on 3 and 5 make the usual waltz step.
    /// </summary>
    private static Part[] Dancing(string chords) =>
    [
        Part.Over(chords, "- - 2+3+4 - 2+3+4 -", 3, Pluck, 0.2, 0.35),
        Part.Over(chords, "0 . . - - -", 2, Bass, 0.46, 0),
        new(Brush, 0.14, -0.4, "- - c4 - c4 - | - - c4 - c4 c4"),
    ];

    /// <summary>
    /// Has no percussion, which is what keeps Night quiet throughout.
    /// </summary>
    private static Part[] Still(string chords) =>
    [
        Part.Over(chords, "1 . 3 . 5 .", 3, Kalimba, 0.2, 0.3),
        Part.Over(chords, "0 . . . . .", 2, Bass, 0.28, 0),
        Part.Over(chords, "1+2+3 . . . . .", 3, Pad, 0.12, -0.25),
    ];
}
