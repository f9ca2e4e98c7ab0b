using Rollendra.Engine.Maths;

namespace Rollendra.Tools.Thumbnails;

/// <summary>What a level's picture shows: the place where one wants to roll most, with marbles on their way.</summary>
/// <param name="Place">The middle of the picture, as x and z.</param>
/// <param name="Distance">Of the camera; 1 is that of a race.</param>
/// <param name="Marbles">Where the players' marbles are, as x and z, and how high they fly.</param>
internal sealed record Shot(string Level, Vector2 Place, float Distance, params (float X, float Z, float Height)[] Marbles)
{
    private static readonly Shot[] all =
    [
        new("Blue A", new(-3, 1), 2.3f, (-4, -8, 0), (-17, -3, 0), (-8, 15, 0), (9, 12, 0)),
        new("Blue B", new(-17, 21), 1.5f, (-17, 22, 0), (-9, 14, 0), (-22, 24, 0), (-12, 17, 0)),
        new("Blue C", new(-27, 37), 1.4f, (-31, 36.5f, 0), (-24, 36.7f, 0), (-27, 39, 0), (-17, 38, 0)),
        new("Blue D", new(-34, 76), 1.9f, (-32.5f, 84, 0), (-34, 70, 0), (-42, 69, 0), (-34, 60, 0)),
        new("Blue E", new(-1, 50), 1.6f, (1, 46.2f, 1.3f), (1.4f, 40, 0), (1, 56, 0), (-4.2f, 50, 0)),
        new("Blue F", new(-94, 122), 1.9f, (-95, 127.5f, 0), (-88, 129, 0), (-105, 125, 0), (-84, 119, 0)),
        new("Ink", new(-4, 8), 1.5f, (0, 8, 0), (1, 3, 0), (-1, 1, 0), (2, 0, 0)),
        new("Blue Arena", new(0, 0), 1.25f, (-3, 1, 0), (-2, 2.2f, 0), (2.5f, -1, 0), (1, 3.5f, 0)),
        new("Menu Blue", new(-2, 2), 2, (8, 2, 0), (7.4f, 5.5f, 0), (-3, 14, 0), (8.6f, -2.5f, 0)),
    ];

    /// <summary>None for a level that is not in the list: its picture shows the start.</summary>
    public static Shot? Of(string? level) => Array.Find(all, shot => shot.Level == level);
}
