using Rollendra.Engine.Graphics;
using static Rollendra.Game.Templates.TemplateMaterials;
using static Rollendra.Game.Templates.ToyShapes;

namespace Rollendra.Game.Templates;

/// <summary>Models of the bowling ball, the saw blade and the cone. The first two are dangerous, so they are dark iron and red.</summary>
internal static class HunterToys
{
    private const int Teeth = 12;
    private static readonly Vector3 alongX = new(0, 0, 90);

    /// <summary>Has a radius of 1.</summary>
    public static Toy BowlingBall { get; } = MakeBowlingBall();

    /// <summary>A small cart with wheels and angry eyes. The blade runs through a gap in its middle.</summary>
    public static Toy SawBody { get; } = new Toy("Body")
        .AddPair(Iron, Ball(0.5f, segments: 20), new Vector3(0.27f, 0.3f, 0.05f), size: new Vector3(0.5f, 0.62f, 1.5f))
        .AddPair(Hazard, Cylinder(0.24f, 0.16f, bevel: 0.06f, segments: 14), new Vector3(0.5f, 0.24f, -0.3f), alongX)
        .AddPair(Hazard, Cylinder(0.17f, 0.14f, bevel: 0.05f, segments: 14), new Vector3(0.47f, 0.17f, 0.36f), alongX)
        .AddPair(White, Bead, new Vector3(0.58f, 0.24f, -0.3f), size: new Vector3(0.08f, 0.18f, 0.18f))
        .AddEyes(new Vector3(0.33f, 0.62f, 0.5f), 0.44f)
        .AddPair(Iron, Box(0.48f, 0.08f, 0.16f, bevel: 0.035f), new Vector3(0.33f, 0.84f, 0.46f), new Vector3(0, -22, 22));

    public static Toy SawDisc { get; } = new Toy("Blade")
        .Add(White, Blade(edge: TeethOutline(tip: 0.92f, root: 0.68f), face: TeethOutline(tip: 0.72f, root: 0.58f), thickness: 0.14f))
        .Add(Steel, Cylinder(0.55f, 0.16f, bevel: 0.02f), rotation: alongX)
        .Add(Hazard, Cylinder(0.36f, 0.18f, bevel: 0.03f), rotation: alongX);

    public static Toy DashArrow { get; } = new Toy("Arrow")
        .AddPair(Hazard, Box(0.56f, 0.02f, 0.18f, bevel: 0.009f), new Vector3(0.17f, 0, 0), new Vector3(0, 38, 0));

    public static Toy Cone { get; } = new Toy("Cone")
        .Add(Medium, Box(1.04f, 0.13f, 1.04f, bevel: 0.06f), Vector3.Up * 0.065f)
        .Add(Accent, ConeBand(0.1f, 0.36f))
        .Add(White, ConeBand(0.36f, 0.6f))
        .Add(Accent, Lathe(20, [ConeAt(0.6f), .. Arc(new Vector2(0, 1.3f), ConeAt(1.3f).x, 15, 90, 3)]));

    public static Toy ConeEyes { get; } = new Toy("Eyes").AddEyes(new Vector3(0.15f, 0, 0.1f), 0.32f);

    public static Toy Shoe { get; } = new Toy("Shoe")
        .Add(White, Bead, new Vector3(0, 0.08f, 0.2f), size: new Vector3(0.32f, 0.2f, 0.62f))
        .Add(Iron, Cylinder(0.05f, 0.3f, bevel: 0.02f, segments: 8), Vector3.Up * 0.2f);

    private static Vector2 ConeAt(float height) => new(0.46f - height * 0.28f, height);

    private static Mesh ConeBand(float from, float to) => Lathe(20, ConeAt(from), ConeAt(to));

    /// <summary>Returns the outline of a saw disc. From each tip it falls slowly, then it rises steeply to the next tip.</summary>
    /// <param name="tip">Radius at the tips of the teeth.</param>
    /// <param name="root">Radius between the teeth.</param>
    private static Vector2[] TeethOutline(float tip, float root)
    {
        var outline = new Vector2[Teeth * 2];
        for (var tooth = 0; tooth < Teeth; tooth++)
        {
            outline[2 * tooth] = PointAt(tooth) * tip;
            outline[2 * tooth + 1] = PointAt(tooth + 0.9f) * root;
        }

        return outline;

        static Vector2 PointAt(float tooth)
        {
            var (sine, cosine) = MathF.SinCos(MathF.Tau * tooth / Teeth);
            return new Vector2(cosine, sine);
        }
    }

    private static Toy MakeBowlingBall()
    {
        var black = new Material(Material.Unlit, "Hole") { Color = Color.Rgb(0x0B0C10) };
        var toy = new Toy("Bowling Ball").Add(Iron, Ball(1, segments: 28));

        // The finger holes are repeated on the opposite side, so that some of them are nearly always visible while the ball rolls.
        Vector3[] holesOnTop = [new(0.3f, 1, 0.24f), new(-0.3f, 1, 0.24f), new(0, 1, -0.4f)];
        Vector3[] holes = [.. holesOnTop, .. holesOnTop.Select(hole => -hole)];
        foreach (var hole in holes)
        {
            var direction = hole.Normalized;
            var position = direction * 0.975f;
            var outwards = Quaternion.FromToRotation(Vector3.Up, direction);
            toy.Add(White, Torus(0.19f, 0.04f, segments: 14), position, outwards);
            toy.Add(black, Bead, position, outwards, new Vector3(0.38f, 0.08f, 0.38f));
        }

        var stripeAroundEquator = Lathe(28, Arc(Vector2.Zero, 1.012f, -11, 11, 2));
        return toy.Add(Hazard, stripeAroundEquator);
    }
}
