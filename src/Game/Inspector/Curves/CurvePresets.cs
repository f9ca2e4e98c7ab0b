using System.Globalization;

namespace Rollendra.Game.Inspector;

/// <summary>The shapes that the curve dialog offers. None is marked as closed, but the circles end at their first point.</summary>
public static class CurvePresets
{
    /// <summary>Length of the handles for a quarter circle. The small one has a radius of 0.5, the large one a radius of 1.</summary>
    private const float SmallHandle = 0.28f;
    private const float LargeHandle = CircleCurveFactory.HandleOfRadius;

    private static readonly CurveHolder circleXY = Circle("Circle_xy_1", Vector3.Up);
    private static readonly CurveHolder circleXZ = Circle("Circle_xz_1", Vector3.Forward);

    public static IReadOnlyList<CurveHolder> Presets { get; } =
    [
        .. Sizes(circleXY, "Circle_xy_", 0.125f, 0.25f, 0.5f, 1, 2, 4, 8, 16, 32),
        .. Sizes(circleXZ, "Circle_xz_", 2, 4, 8, 16, 32),
        new("Half Circle Top",
            new(Xy(0, 0), default, Xy(0, SmallHandle)),
            new(Xy(0.5f, 0.5f), Xy(-SmallHandle, 0), Xy(SmallHandle, 0)),
            new(Xy(1, 0), Xy(0, SmallHandle))),
        new("Half Circle Botom",
            new(Xy(0, 0.5f), default, Xy(0, -SmallHandle)),
            new(Xy(0.5f, 0), Xy(-SmallHandle, 0), Xy(SmallHandle, 0)),
            new(Xy(1, 0.5f), Xy(0, -SmallHandle))),
        new("Line Right", new(Xy(0, 0)), new(Xy(1, 0))),
        new("Line Right Top", new(Xy(0, 1)), new(Xy(1, 1))),
        new("Up Hill Circ", new(Xy(0, 0), default, Xy(LargeHandle, 0)), new(Xy(1, 1), Xy(-LargeHandle, 0))),
        new("Down Hill Circ", new(Xy(0, 1), default, Xy(LargeHandle, 0)), new(Xy(1, 0), Xy(-LargeHandle, 0))),
    ];

    private static Vector3 Xy(float x, float y) => new(x, y, 0);

    private static IEnumerable<CurveHolder> Sizes(CurveHolder circle, string stem, params float[] scales) =>
        scales.Select(scale => circle.Scale(scale).Name(stem + scale.ToString("#.###", CultureInfo.InvariantCulture)));

    /// <summary>Runs from the origin to 1 on the x axis, bulging towards <paramref name="side"/>, and back on the opposite side.</summary>
    private static CurveHolder Circle(string name, Vector3 side) => new(name,
        new(Vector3.Zero, default, side * SmallHandle),
        new((Vector3.Right + side) / 2, Xy(-SmallHandle, 0), Xy(SmallHandle, 0)),
        new(Vector3.Right, side * SmallHandle, Vector3.Zero - side * SmallHandle),
        new((Vector3.Right - side) / 2, Xy(SmallHandle, 0), Xy(-SmallHandle, 0)),
        new(Vector3.Zero, Vector3.Zero - side * SmallHandle));
}
