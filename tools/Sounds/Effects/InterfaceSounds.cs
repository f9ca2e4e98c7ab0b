/*
 * Mixes strokes of wood, bell and rubber into short signals for menus, clocks and race results.
 * All pairs each name with a loudness and a delegate that makes the samples; Mastering.Effect
 * later levels the sound to that loudness. The melodies are built from Bar, whose tail runs on
 * under the next stroke.
 */
using static Rollendra.Tools.Sounds.Material;

namespace Rollendra.Tools.Sounds.Effects;

/// <summary>Buttons, clocks, and the end of a race.</summary>
public static class InterfaceSounds
{
    private const double G = 392, A = 440, B = 493.9, C = 523.3, D = 587.3, E = 659.3;

    public static readonly Recipe[] All =
    [
        new("button", 3, -24, (dice, _) => Wood.Struck(700 * dice.Near(0.03), 0.6, 1.1).With(Rubber.Struck(350, 0.5).Gain(0.3))),
        new("toggle", 2, -24, (dice, _) => Wood.Struck(620 * dice.Near(0.03), 0.6).With(Wood.Struck(830 * dice.Near(0.03), 0.6), 0.055)),
        new("switch", 3, -26, (dice, _) => Wood.Struck(960 * dice.Near(0.03), 0.5, 0.7)),
        new("medal", 1, -19, (_, _) =>
            Bell.Struck(1175, 0.5, 1.1).With(Bell.Struck(1568, 0.4, 1.2).Gain(0.7), 0.07).With(Wood.Struck(587, 0.5).Gain(0.5))),
        new("countdown", 1, -19, (_, _) => Countdown()),
        new("tick", 1, -22, (_, _) => Tick()) { Loop = true },
        new("finish", 1, -16, (_, _) => Finish()),
        new("fail", 1, -18, (_, _) => Fail()),
    ];

    /// <summary>
    /// The bell, an octave above the wood, sets the length: 0.55 * 0.5 * 7 gives about 1.9 seconds
    /// at ring 1, against 1.4 for the wood.
    /// </summary>
    private static float[] Bar(double hertz, double ring = 1) =>
        Wood.Struck(hertz, 0.35, 4 * ring).With(Bell.Struck(hertz * 2, 0.3, 0.5 * ring).Gain(0.25));

    /// <summary>Three, two, one and the start, a second apart.</summary>
    private static float[] Countdown()
    {
        var sound = Bar(G).With(Bar(G), 1).With(Bar(G), 2);
        return sound.With(Bar(G * 2, 2), 3).With(Bar(D * 2, 2).Gain(0.7), 3).With(Bar(D, 2).Gain(0.7), 3);
    }

    private static float[] Tick()
    {
        // Mastering doesn't trim loops, so this second of silence fixes the length, and strokes at
        // 0 and 0.5 stay evenly spaced across the seam.
        var loop = Wave.Make(1, _ => 0);
        return loop.WithAround(Wood.Struck(1150, 0.5, 0.8), 0).WithAround(Wood.Struck(870, 0.5, 0.8).Gain(0.85), 0.5);
    }

    private static float[] Finish()
    {
        var sound = Wave.Make(0.1, _ => 0);
        (double At, double[] Chord)[] steps =
            [(0, [G]), (0.13, [B]), (0.26, [D]), (0.39, [G * 2, B]), (0.65, [E * 2, C * 2, G]), (0.91, [D * 2, B * 2, G * 2, G / 2])];
        // Dividing by the root of the chord's size keeps full chords from drowning single notes:
        // 0.8 for one note, 0.4 for four. Only the step at 0.91 passes 0.9 and rings long.
        foreach (var (at, chord) in steps)
            foreach (var note in chord) sound = sound.With(Bar(note, at > 0.9 ? 3 : 1.2).Gain(0.8 / Math.Sqrt(chord.Length)), at);
        return sound;
    }

    private static float[] Fail()
    {
        var sound = Wave.Make(0.1, _ => 0);
        (double At, double Note)[] steps = [(0, E), (0.24, D), (0.48, B), (0.78, A / 2)];
        // The halved notes fall from 330 to 294, 247 and 110 Hz, each with rubber an octave below.
        foreach (var (at, note) in steps)
            sound = sound.With(Bar(note / 2, at > 0.7 ? 2.5 : 1.5).With(Rubber.Struck(note / 4, 0.5, 3).Gain(0.5)), at);
        return sound;
    }
}
