using Rollendra.Engine.Maths;

namespace Rollendra.Tools.Thumbnails;

/// <summary>What a level's picture shows: the place where a player would like to roll most, with marbles on their way.</summary>
/// <param name="Place">The middle of the picture, as x and z.</param>
/// <param name="Distance">The camera's distance, where 1 is that of a race.</param>
/// <param name="Marbles">Where the players' marbles are, as x and z, and how high they fly.</param>
internal sealed record Shot(string Level, Vector2 Place, float Distance, params (float X, float Z, float Height)[] Marbles)
{
    private static readonly Shot[] all =
    [
        new("Blue A", new(-2.5f, 4), 1.7f, (-1, 4.4f, 0), (-6.4f, -0.5f, 0), (-9.8f, -8, 0), (-5, 8, 0)),
        new("Blue B", new(-17, 21), 1.5f, (-17, 22, 0), (-9, 14, 0), (-22, 24, 0), (-12, 17, 0)),
        new("Blue C", new(-27, 37), 1.4f, (-31, 36.5f, 0), (-24, 36.7f, 0), (-27, 39, 0), (-17, 38, 0)),
        new("Blue D", new(-34, 76), 1.9f, (-32.5f, 84, 0), (-34, 70, 0), (-42, 69, 0), (-34, 60, 0)),
        new("Blue E", new(-1, 50), 1.6f, (1, 46.2f, 1.3f), (1.4f, 40, 0), (1, 56, 0), (-4.2f, 50, 0)),
        new("Blue F", new(-92.5f, 127), 1.9f, (-93.5f, 132.5f, 0), (-86.5f, 134, 0), (-103.5f, 130, 0), (-82.5f, 124, 0)),
        new("Green A", new(-18, 29), 1.25f, (-20.6f, 31, 0), (-15.6f, 28.4f, 0), (-12.5f, 30, 0), (-21, 25.8f, 0)),
        new("Green B", new(-11, 1.5f), 1.15f, (-16, 1.5f, 11.4f), (-14, -1.5f, 11.7f), (-9, 1.4f, 0), (-23, 0, 0)),
        new("Green C", new(-22, 33), 1.6f, (-21.6f, 38.5f, 0), (-20.4f, 24, 0), (-27, 40, 0), (-21.5f, 30, 0)),
        new("Green D", new(-47, 34), 1.5f, (-48, 35, 0), (-45.4f, 28.5f, 0), (-49.8f, 41, 0), (-42.4f, 22.5f, 0)),
        new("Green E", new(-67, 64), 1.15f, (-67, 66, 6.2f), (-66.5f, 59, 0), (-67.6f, 72, 0), (-68, 56, 0)),
        new("Green F", new(-19, 21), 1.6f, (-20.6f, 21.5f, 0), (-17, 16.5f, 0), (-22.6f, 28, 0), (-15.5f, 25, 0)),
        new("Yellow A", new(-35, 63), 1.4f, (-35.6f, 66.8f, 0), (-34.2f, 66.2f, 0), (-35, 61, 0), (-28, 61, 0)),
        new("Yellow B", new(-41, 28), 1.6f, (-38.5f, 25, 0), (-41.4f, 29.5f, 0), (-44, 38, 0), (-40, 15.5f, 0)),
        new("Yellow C", new(-20, 43.5f), 1.3f, (-21, 43, 0), (-18.4f, 44, 0), (-15, 42, 0), (-22, 35.5f, 0)) { Seconds = 1.15f },
        new("Yellow D", new(-25, 1), 1.2f, (-26, -1.4f, 0), (-21, 1, 0), (-31, 1.4f, 0), (-18, -0.5f, 0)),
        new("Yellow E", new(-28, 43), 1.4f, (-28.5f, 43, 0), (-22.6f, 42, 0), (-35, 45.5f, 0), (-18.6f, 40, 0)),
        new("Yellow F", new(-23, 0), 1.7f, (-21, 3, 0), (-17, -4, 0), (-28.5f, 0.6f, 0), (-12, 4, 0)),
        new("Moss", new(-20, 42), 1.4f, (-19, 41, 0), (-24, 43.5f, 0), (-14.5f, 43, 0), (-10, 41.5f, 0)),
        new("Honey", new(0, 21), 2, (1, 13.5f, 0), (-9.6f, 28.5f, 0), (8, 27, 0), (-8.2f, 18, 0)),
        new("Ink", new(0, 10), 1.45f, (0.8f, 10.8f, 0), (-1.2f, 9.4f, 0), (1, 5.5f, 0), (-1, 3, 0)) { Early = true },
        new("Red A", new(-27, 52), 1.15f, (-21.5f, 50.5f, 0), (-26.5f, 49, 0), (-31.5f, 54, 0), (-16.5f, 49.4f, 0)),
        new("Red B", new(-44, 35), 1.25f, (-42.6f, 34.5f, 0), (-45.3f, 31, 0), (-44.6f, 42.4f, 0), (-43, 27, 0)) { Seconds = 2.3f },
        new("Red C", new(-89, 95), 1.15f, (-92, 95.5f, 0), (-93, 92, 0), (-82, 96, 0), (-91.4f, 89, 0)) { Seconds = 3, Early = true },
        new("Red D", new(-38, 45), 1.35f, (-38, 42, 0), (-42.8f, 38.5f, 0), (-40.3f, 46, 0), (-36, 39, 0)) { Seconds = 4.4f },
        new("Red E", new(-35, 62.6f), 2, (-25, 57.1f, -3.8f), (-31, 57.1f, -2.8f), (-37, 57.1f, -5), (-19, 56, 0)),
        new("Red F", new(-97, 184), 2.2f, (-98, 175, 0), (-105, 188, 0), (-84, 186, 0), (-99, 198, 0)),
        new("Ember", new(-2.5f, 4), 1.7f, (-1, 4.4f, 0), (-6.4f, -0.5f, 0), (-9.8f, -8, 0), (-5, 8, 0)),
        new("Green Arena", new(0, 0), 1.35f, (-3, 1.6f, 0), (-2.2f, 2.6f, 0), (2.5f, -2, 0), (4, 3.5f, 0)),
        new("Red Arena", new(0, 0), 1.4f, (-4, 1, 0), (-3.4f, 2.2f, 0), (3.5f, -2, 0), (1, 4, 0)) { Seconds = 13.35f },
        new("Blue Arena", new(0, 0), 1.35f, (-3, 1, 0), (-2, 2.2f, 0), (2.5f, -1, 0), (1, 3.5f, 0)),
        new("Menu Blue", new(-2, 2), 2, (8, 2, 0), (7.4f, 5.5f, 0), (-3, 14, 0), (8.6f, -2.5f, 0)),
    ];

    /// <summary>How long the level runs before the picture is taken. It's chosen so that the machines look their best.</summary>
    public float Seconds { get; init; } = 1;

    /// <summary>Whether the marbles are placed from the beginning, because something in the level only wakes when they are near.</summary>
    public bool Early { get; init; }

    /// <summary>Returns null for a level that isn't in the list; its picture shows the start.</summary>
    public static Shot? Of(string? level) => Array.Find(all, shot => shot.Level == level);
}
