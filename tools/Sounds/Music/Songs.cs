/*
 * Collects the songs that Program renders, and writes out two of them here. Theme and StormNight
 * are each a single Passage, so no Tune counts their bars: the number given to Passage, the chords
 * and the melody have to be kept equal by hand. Song.Read repeats a part with too few bars and
 * cuts one with too many, and throws only when a bar hasn't the right number of steps.
 */
using Rollendra.Tools.Sounds.Music.Colors;
using static Rollendra.Tools.Sounds.Music.Instruments;

namespace Rollendra.Tools.Sounds.Music;

/// <summary>The game's music.</summary>
public static class Songs
{
    /// <summary>
    /// Filled once, when the class is first used; no sound is made until a song is rendered.
    /// Program goes through the songs in this order, and the instruments share one Dice for their
    /// noise, so a song's exact noise can depend on those before it.
    /// </summary>
    public static readonly Song[] All =
        [Theme(), StormNight(), BlueSong.Day, BlueSong.Night, GreenSong.Song, YellowSong.Song, RedSong.Song, ArenaSong.Song];

    /// <summary>A sunny workshop: a marimba tune over a walking bass, with a middle part that takes a breath.</summary>
    private static Song Theme()
    {
        const string verse = "G|Em7|C|D|G|Em7|Am7|G";
        // G/B puts a b under the G chord. Part.Over doesn't look for the nearest octave, so the
        // bass goes from c2 up to b2, key 24 to 35, and not a half tone down.
        const string middle = "C|G/B|Am7|D|C|G/B|Am7|D7";
        // Four times eight chords fill the 32 bars. With one chord fewer, the parts made from them
        // would start again a bar early and clash with the melody.
        const string chords = $"{verse}|{verse}|{middle}|{verse}";
        // A step takes 0.288 seconds, and the swing delays every second one by 0.023. In the
        // Kalimba's part a dot after a dash stays silent, because only a note collects the dots
        // behind it. Silence brings its own last "|", so the Marbles roll in bars 16 and 32.
        return new Song("theme", 208, 8, 0.08, new Passage(32,
            new Part(Marimba, 0.62, 0.12, """
                d5 . b4 d5 g5 . d5 . | e5 . b4 . g4 . - . | c5 . e5 . g5 . e5 c5 | d5 . . . a4 . - . |
                d5 . b4 d5 g5 . d5 . | e5 . g5 . b5 . g5 . | a5 . g5 e5 c5 . e5 . | d5 . . . - . - . |
                d5 . b4 d5 g5 . d5 . | e5 . b4 . g4 . b4 . | c5 . e5 . g5 . e5 c5 | d5 . a4 . d5 . f#5 . |
                g5 . d5 g5 b5 . g5 . | e5 . g5 . b5 . g5 . | a5 . g5 e5 c5 . d5 . | g4 . . . - . - . |
                e5 . . g5 . . e5 . | d5 . . b4 . . d5 . | c5 . . e5 . . c5 . | a4 . . . d5 . . . |
                e5 . . g5 . . c6 . | b5 . . g5 . . d5 . | c5 . e5 . a5 . g5 . | f#5 . . . a5 . . . |
                d5 . b4 d5 g5 . d5 . | e5 . b4 . g4 . - . | c5 . e5 . g5 . e5 c5 | d5 . . . a4 . - . |
                g5 . d5 g5 b5 . g5 . | e5 . g5 . b5 . g5 . | a5 . g5 e5 c5 . e5 . | g4 . . . b4 . c5 .
                """),
            new Part(Kalimba, 0.34, -0.45, """
                - . - . - . - . | - . - . - . b5 g5 | - . - . - . - . | - . f#5 a5 . . - . |
                - . - . - . - . | - . - . - . - . | - . - . - . - . | - . b5 . a5 . g5 . |
                - . - . - . - . | - . - . - . b5 g5 | - . - . - . - . | - . - . - . - . |
                - . - . - . - . | - . - . - . - . | - . - . - . - . | - . d5 . g5 . b5 . |
                - . - . g5 . . . | - . - . g5 . . . | - . - . e5 . . . | - . f#5 . a5 . f#5 . |
                - . - . g5 . . . | - . - . d5 . . . | - . - . - . - . | - . c5 . f#5 . . . |
                - . - . - . - . | - . - . - . b5 g5 | - . - . - . - . | - . f#5 a5 . . - . |
                - . - . - . - . | - . - . - . - . | - . - . - . - . | - . b5 . d6 . . .
                """),
            Part.Over(chords, "1 - 3 2 - 3 4 3", 3, Marimba, 0.3, 0.4),
            Part.Over(chords, "0 . . 0 3 . - .", 2, Bass, 0.42, 0),
            Part.Over(chords, "1+2+3 . . . . . . .", 3, Pad, 0.06, -0.2),
            new Part(Shaker, 0.3, 0.5, "c4 c4 c4 c4 c4 c4 c4 c4"),
            new Part(Drum, 0.3, 0, "c2 - - - c2 - - -"),
            new Part(Woodblock, 0.14, -0.5, "- - g5 - - - g5 - | - - g5 - - - g5 d5"),
            new Part(Marbles, 0.12, -0.6, $"{Silence(15)} - - - - c4 - - - | {Silence(15)} - - - - c4 - - -")));
    }

    /// <summary>A night with thunder in it: still a toy, but one that tiptoes.</summary>
    private static Song StormNight()
    {
        // Sixteen chords for sixteen bars; the E7 at the end leads back to the Am at the start of
        // the loop.
        const string chords = "Am|Am|F|E7|Am|Dm|E7|Am|Dm|Am|Bdim|E7|F|Dm|E7|E7";
        return new Song("storm-night", 176, 8, 0.1, new Passage(16,
            new Part(Glockenspiel, 0.3, 0.15, """
                a5 - e5 - c5 - e5 - | a5 - - b5 c6 - - - | c6 - a5 - f5 - a5 - | g#5 - - - b5 - - - |
                a5 - e5 - c5 - e5 - | f5 - - a5 d6 - - - | c6 - b5 - g#5 - b5 - | a5 . . . - - - - |
                d5 - f5 - a5 - f5 - | c5 - e5 - a5 - - - | b4 - d5 - f5 - d5 - | e5 - g#5 - b5 - - - |
                c6 - - b5 a5 - - - | f5 - - e5 d5 - - - | e5 - - - g#5 - - - | b5 - - - e5 - - -
                """),
            Part.Over(chords, "1 - 3 - 2 - 3 -", 3, Marimba, 0.4, -0.3),
            Part.Over(chords, "0 . - - 3 . - -", 2, Bass, 0.5, 0),
            Part.Over(chords, "1+2+3 . . . . . . .", 3, Pad, 0.16, 0.2),
            new Part(Woodblock, 0.2, 0.5, "- - - - g4 - - - | - - - - g4 - d4 -"),
            new Part(Drum, 0.35, 0, "c2 - - - - - c2 -")));
    }

    /// <summary>That many empty bars, each followed by a "|".</summary>
    private static string Silence(int bars) => string.Concat(Enumerable.Repeat("- - - - - - - - | ", bars));
}
