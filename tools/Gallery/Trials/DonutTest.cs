/*
 * Sweeps a small upright circle along a larger flat one to form a ring. Both circles come from the
 * Circle method at a diameter of 1 and are scaled to size in Start, which hands them to the slide
 * as path and profile and then builds the mesh. Build must assign the slide before Start runs,
 * since Start has no other way to find it.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Procedural;

namespace Rollendra.Tools.Galleries;

/// <summary>Bends a slide into a ring: a circle swept along a circle.</summary>
public sealed class DonutTest : Component
{
    /// <summary>
    /// A quarter circle needs handles of about 0.5523 times its radius; for a radius of 0.5 that is
    /// 0.276, rounded here.
    /// </summary>
    private const float Handle = 0.28f;

    private static readonly NamedCurve flat = Circle("Circle_xz_1", Vector3.Forward);
    private static readonly NamedCurve upright = Circle("Circle_xy_1", Vector3.Up);

    public ProceduralEasySlide procedural = null!;

    public static void Build()
    {
        Atmosphere.UseBackground(Palette.Blue.Background);
        Light.MakeSun();
        SceneParts.Camera(new Vector3(5, 6, -6), Vector3.Right).BackgroundColor = Palette.Blue.Background;

        var ring = SceneParts.Show(MeshShapes.Cube, Vector3.Zero, Palette.Blue.Floor, Palette.Blue.Floor).SceneObject;
        var slide = ring.AddComponent<ProceduralEasySlide>();
        slide.Segments = new Vector2(24, 48);
        slide.RenderSides = Choices.Sides("Top");
        ring.AddComponent<DonutTest>().procedural = slide;
    }

    protected override void Start()
    {
        // Doubling gives the path a radius of 1 around (1, 0, 0), the point the camera looks at.
        procedural.Curve = new BezierCurve((flat * 2).Points);
        // The profile has a radius of 0.25 and runs backwards through its points.
        procedural.ProfileCurve = new BezierCurve((upright * 0.5f).Reversed().Points);
        procedural.Build();
    }

    /// <summary>A circle through the origin and (1, 0, 0) that leaves the origin in the given direction.</summary>
    private static NamedCurve Circle(string name, Vector3 off)
    {
        var right = Vector3.Right;
        // Five points for four quarters: the first and last coincide to close the circle. They
        // need one handle each, since nothing comes before the first or after the last. Leaving
        // along the given direction and arriving from the opposite side keeps the seam smooth.
        return new NamedCurve(name,
        [
            new BezierPoint(Vector3.Zero, default, off * Handle),
            new BezierPoint((right + off) / 2, -right * Handle, right * Handle),
            new BezierPoint(right, off * Handle, -off * Handle),
            new BezierPoint((right - off) / 2, right * Handle, -right * Handle),
            new BezierPoint(Vector3.Zero, -off * Handle),
        ]);
    }

    private sealed record NamedCurve(string Name, BezierPoint[] Points)
    {
        /// <summary>
        /// Makes a new array and a new record, so the shared circles keep their size however often
        /// they are scaled.
        /// </summary>
        public static NamedCurve operator *(NamedCurve curve, float factor) =>
            curve with { Points = Array.ConvertAll(curve.Points, point => point * factor) };

        /// <summary>The same curve in the opposite direction. Each point's handles are swapped too, which keeps the shape.</summary>
        public NamedCurve Reversed() =>
            new(Name, [.. Enumerable.Reverse(Points).Select(point => new BezierPoint(point.Position, point.Handle2, point.Handle1))]);

        public override string ToString() => Name;
    }
}
