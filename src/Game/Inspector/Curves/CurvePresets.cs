using System.Globalization;

namespace Rollendra.Game.Inspector;

/// <summary>The shapes that the curve dialog offers. All are open; the circles end where they begin.</summary>
public static class CurvePresets
{
    /// <summary>The lengths of handles for a quarter circle: with a diameter of 1, and with a radius of 1.</summary>
    private const float Arc = 0.28f;
    private const float Hill = CircleCurveFactory.HandleOfRadius;

    private static readonly CurveHolder circleXY = Circle("Circle_xy_1", Vector3.Up);
    private static readonly CurveHolder circleXZ = Circle("Circle_xz_1", Vector3.Forward);

    public static IReadOnlyList<CurveHolder> Presets { get; } =
    [
        .. Sizes(circleXY, "Circle_xy_", 0.125f, 0.25f, 0.5f, 1, 2, 4, 8, 16, 32),
        .. Sizes(circleXZ, "Circle_xz_", 2, 4, 8, 16, 32),
        new("Half Circle Top",
            new(Xy(0, 0), default, Xy(0, Arc)), new(Xy(0.5f, 0.5f), Xy(-Arc, 0), Xy(Arc, 0)), new(Xy(1, 0), Xy(0, Arc))),
        new("Half Circle Botom",
            new(Xy(0, 0.5f), default, Xy(0, -Arc)), new(Xy(0.5f, 0), Xy(-Arc, 0), Xy(Arc, 0)), new(Xy(1, 0.5f), Xy(0, -Arc))),
        new("Line Right", new(Xy(0, 0)), new(Xy(1, 0))),
        new("Line Right Top", new(Xy(0, 1)), new(Xy(1, 1))),
        new("Up Hill Circ", new(Xy(0, 0), default, Xy(Hill, 0)), new(Xy(1, 1), Xy(-Hill, 0))),
        new("Down Hill Circ", new(Xy(0, 1), default, Xy(Hill, 0)), new(Xy(1, 0), Xy(-Hill, 0))),
    ];

    private static Vector3 Xy(float x, float y) => new(x, y, 0);

    private static IEnumerable<CurveHolder> Sizes(CurveHolder circle, string stem, params float[] scales) =>
        scales.Select(scale => circle.Scale(scale).Name(stem + scale.ToString("#.###", CultureInfo.InvariantCulture)));

    /// <summary>Runs from the origin to 1 on the x axis, bulging towards <paramref name="side"/>, and back on the opposite side.</summary>
    private static CurveHolder Circle(string name, Vector3 side) => new(name,
        new(Vector3.Zero, default, side * Arc),
        new((Vector3.Right + side) / 2, Xy(-Arc, 0), Xy(Arc, 0)),
        new(Vector3.Right, side * Arc, Vector3.Zero - side * Arc),
        new((Vector3.Right - side) / 2, Xy(Arc, 0), Xy(-Arc, 0)),
        new(Vector3.Zero, Vector3.Zero - side * Arc));
}
