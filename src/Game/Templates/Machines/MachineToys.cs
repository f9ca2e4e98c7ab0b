using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;
using Rollendra.Game.Procedural;
using static Rollendra.Game.Templates.TemplateMaterials;
using static Rollendra.Game.Templates.ToyShapes;

namespace Rollendra.Game.Templates;

/// <summary>Models of the machines. Those that break marbles are black and red; those that only push have the level's colours.</summary>
internal static class MachineToys
{
    public const float HeadRadius = 0.62f;
    public const float BoulderRadius = 0.7f;
    public const float GateHalfWidth = 1.15f;

    private static readonly Vector3 alongX = new(0, 0, 90);
    private static readonly Vector3 alongZ = new(90, 0, 0);

    /// <summary>A toothed blade in the y-z plane, like a shark's fin.</summary>
    public static Toy KnifeBlade => field ??= MakeKnifeBlade();

    /// <summary>The meshes of a <see cref="KnifeBlade"/> that sinks into the floor, from the whole blade to its tip.</summary>
    public static Mesh[] SinkingKnifeBlade => field ??= MakeSinkingKnifeBlade();

    public static Toy SawDisc => field ??= MakeSawDisc();

    /// <summary>The fork that holds the saw disc, with the motor and a handle behind it. The origin is the axle.</summary>
    public static Toy SawBody => field ??= new Toy("Saw")
        .AddPair(Iron, Box(0.14f, 0.3f, 1.5f, 0.06f), new(0.19f, 0.36f, -0.6f), new(32, 0, 0))
        .Add(Hazard, Box(0.62f, 0.56f, 0.62f, 0.18f), new(0, 0.86f, -1.34f), new Vector3(32, 0, 0))
        .Add(Iron, Wire(ArcForWire(0.3f, -20, 200), 0.07f, Vector3.Right), new(0, 1.1f, -1.22f), new Vector3(32, 0, 0))
        .Add(Hazard, Cylinder(0.27f, 0.62f, 0.09f), rotation: alongX)
        .Add(White, Cylinder(0.11f, 0.7f, 0.04f, 10), rotation: alongX);

    public static Toy MaceHead => field ??= MakeMaceHead();

    /// <summary>One unit long, from the origin along z, so that its scale is the length of the arm.</summary>
    public static Toy MaceArm => field ??= MakeMaceArm();

    /// <summary>The axle of the mace, to which the arm is fixed.</summary>
    public static Toy MaceHub => field ??= new Toy("Hub")
        .Add(Iron, Cylinder(0.4f, 0.5f, 0.08f), rotation: alongX)
        .Add(Hazard, Cylinder(0.19f, 1.26f, 0.07f, 14), rotation: alongX);

    public static Toy MaceStand => field ??= new Toy("Stand")
        .AddPair(Medium, Cylinder(0.42f, 0.24f, 0.07f), new(0.4f, 0, 0), alongX)
        .AddPair(Medium, Box(0.24f, 0.6f, 0.84f), new(0.4f, -0.26f, 0))
        .Add(TemplateMaterials.Light, Box(1.5f, 0.4f, 1.5f), new(0, -0.68f, 0))
        .Add(Medium, Box(0.8f, 2, 0.8f), new(0, -1.8f, 0));

    /// <summary>Cracks in the floor where the mace hits, inside a striped ring.</summary>
    public static Toy Dent => field ??= new Toy("Dent")
        .AddAround(8, Hazard, Sector(0.92f, 1.12f, 22.5f))
        .AddAround(8, White, Sector(0.92f, 1.12f, 22.5f), firstAngle: 22.5f)
        .Add(Iron, Sector(0, 0.26f))
        .AddAround(5, Iron, Crack(), firstAngle: 20);

    public static Toy DentWarning => field ??= new Toy("Warning").Add(Hazard, Sector(0, 0.93f));

    /// <summary>Points towards -z. The cuff is at the origin.</summary>
    public static Toy Glove => field ??= new Toy("Glove")
        .Add(Accent, Box(1, 0.84f, 0.9f, 0.34f), new(0, 0, -0.5f))
        .Add(Accent, Cylinder(0.46f, 1.22f, 0.3f), new(0, 0.1f, -0.76f), alongX)
        .Add(Accent, Cylinder(0.21f, 0.78f, 0.2f, 14), new(0.6f, 0.16f, -0.36f), new Vector3(90, -28, 0))
        .Add(White, Cylinder(0.45f, 0.4f, 0.1f), new(0, 0, 0.04f), alongZ)
        .AddPair(White, Box(0.5f, 0.06f, 0.07f, 0.028f), new(0, 0.43f, -0.3f), new(0, 24, 0));

    /// <summary>One unit long, from the origin towards -z.</summary>
    public static Toy Spring => field ??= new Toy("Spring")
        .Add(Steel, ToyParts.Coil(radius: 0.3f, length: 2.5f, turns: 7, wireRadius: 0.075f), Vector3.Back / 2, alongZ, new(1, 1 / 2.5f, 1));

    /// <summary>The box from which the glove punches. It is open towards -z, and its bottom is at the height of the origin.</summary>
    public static Toy GloveBox => field ??= new Toy("Box")
        .Add(Medium, Box(1.5f, 1.36f, 1.1f, 0.12f), new(0, 0.68f, 0.6f))
        .Add(TemplateMaterials.Light, Torus(0.56f, 0.11f), new(0, 0.66f, 0.03f), alongZ)
        .Add(TemplateMaterials.Light, Box(1.62f, 0.18f, 1.22f), new(0, 1.36f, 0.6f))
        .AddPair(Accent, Box(0.15f, 0.08f, 0.7f, 0.035f), new(0.2f, 1.46f, 0.58f), new(0, 42, 0))
        .AddPair(TemplateMaterials.Light, Cylinder(0.3f, 0.1f, 0.04f), new(0.76f, 0.66f, 0.6f), alongX)
        .AddPair(Accent, Cylinder(0.15f, 0.2f, 0.05f, 12), new(0.78f, 0.66f, 0.6f), alongX);

    public static Toy GlovePost => field ??= new Toy("Post")
        .Add(TemplateMaterials.Light, Box(1.7f, 0.4f, 1.5f), new(0, -0.19f, 0.55f))
        .Add(Medium, Box(0.8f, 2, 0.8f), new(0, -1.3f, 0.55f));

    /// <summary>A flat arrowhead that points towards -z.</summary>
    public static Toy Chevron => field ??= new Toy("Chevron")
        .AddPair(Accent, Box(0.2f, 0.02f, 0.84f, 0.009f), new(0.24f, 0, 0), new(0, 48, 0));

    /// <summary>Two posts that stand one unit below the origin and carry the hopper.</summary>
    public static Toy Gate => field ??= new Toy("Gate")
        .Add(TemplateMaterials.Light, Wire(
            [new(-GateHalfWidth, -1, 0), .. AcrossX(ArcForWire(GateHalfWidth, 180, 0), lift: 0.35f), new(GateHalfWidth, -1, 0)],
            radius: 0.15f, Vector3.Forward, segments: 10))
        .AddPair(Medium, Cylinder(0.3f, 0.3f, 0.1f, 14), new(GateHalfWidth, -0.85f, 0));

    /// <summary>A funnel filled with boulders. The lower opening is at the origin.</summary>
    public static Toy Hopper => field ??= new Toy("Hopper")
        .Add(Medium, Lathe(
            24, new(0, 0), new(0.4f, 0), new(0.4f, 0), new(0.4f, 0.4f), new(0.95f, 1.15f),
            new(0.95f, 1.15f), new(0.85f, 1.15f), new(0, 0.7f)))
        .Add(Accent, Torus(0.92f, 0.11f), new(0, 1.16f, 0))
        .Add(Accent, Torus(0.42f, 0.1f, 16), new(0, 0.04f, 0))
        .AddAround(3, Stone, Ball(0.36f, 14), new(0, 1.12f, 0.42f))
        .Add(Stone, Ball(0.36f, 14), new(0, 1.55f, 0));

    public static Toy Boulder => field ??= MakeBoulder();

    private static Material Stone => field ??= new Material(name: "Stone") { Color = Color.Rgb(0x77707E) };

    /// <summary>Returns points on an arc around the origin in the y-z plane. Angles are in degrees: 0 points along z, 90 up.</summary>
    private static Vector3[] ArcForWire(float radius, float from, float to) =>
        Array.ConvertAll(Arc(Vector2.Zero, radius, from, to, 14), point => new Vector3(0, point.y, point.x));

    /// <summary>Moves an arc from the y-z plane to the x-y plane, and raises it by <paramref name="lift"/>.</summary>
    private static Vector3[] AcrossX(Vector3[] arc, float lift) => Array.ConvertAll(arc, point => new Vector3(point.z, point.y + lift, 0));

    /// <summary>A flat, jagged crack that starts at the origin, runs along z and ends in a point.</summary>
    private static Mesh Crack() => new("Crack")
    {
        Vertices = [new(-0.1f, 0, 0), new(0.02f, 0, 0.44f), new(0.1f, 0, 0), new(0.14f, 0, 0.44f), new(-0.06f, 0, 0.8f)],
        Normals = [.. Enumerable.Repeat(Vector3.Up, 5)],
        Triangles = [0, 1, 2, 2, 1, 3, 1, 4, 3],
    };

    private static Toy MakeKnifeBlade()
    {
        Vector2[] edge =
        [
            new(-0.9f, 0), new(0.95f, 0), new(0.92f, 0.48f), new(0.66f, 0.52f), new(0.62f, 1), new(0.33f, 0.97f), new(0.18f, 1.42f),
            new(-0.1f, 1.32f), new(-0.85f, 1.7f), new(-0.6f, 1), new(-0.62f, 0.5f),
        ];

        // Smaller copies of the edge are the outlines of the blade's flat side and of a dark plate on it.
        var face = Array.ConvertAll(edge, point => new Vector2(point.x * 0.7f - 0.08f, point.y * 0.76f));
        var plate = Array.ConvertAll(face, point => point * 0.85f);
        return new Toy("Blade")
            .Add(Steel, Blade(edge, face, 0.16f))
            .Add(Iron, Blade(face, plate, 0.08f), new(0.085f, 0, 0))
            .Add(Iron, Blade(face, plate, 0.08f), new(-0.085f, 0, 0))
            // A bolt through the middle of the blade.
            .Add(Hazard, Cylinder(0.22f, 0.32f, 0.04f, 14), new(0, 0.52f, -0.08f), alongX)
            .Add(White, Cylinder(0.09f, 0.36f, 0.03f, 10), new(0, 0.52f, -0.08f), alongX);
    }

    private static Mesh[] MakeSinkingKnifeBlade()
    {
        var whole = KnifeBlade.Mesh;
        var steps = (int)(whole.Bounds.Max.y / Knife.SinkingStep);
        return [whole, .. Enumerable.Range(1, steps).Select(step => MeshParts.Above(whole, step * Knife.SinkingStep))];
    }

    private static Toy MakeSawDisc()
    {
        const int teeth = 12;
        var edge = new Vector2[teeth * 2];
        var face = new Vector2[teeth * 2];
        for (var i = 0; i < edge.Length; i++)
        {
            // Each tooth has a root and, a little farther round the disc, a tip.
            var isTip = i % 2 == 1;
            var tooth = i / 2 + (isTip ? 0.12f : 0);
            var (sine, cosine) = MathF.SinCos(MathF.Tau * tooth / teeth);
            edge[i] = new Vector2(cosine, sine) * (isTip ? 1.16f : 0.8f);
            face[i] = new Vector2(cosine, sine) * 0.7f;
        }

        return new Toy("Disc").Add(Iron, Blade(edge, face, 0.14f)).Add(Steel, Cylinder(0.7f, 0.2f, 0.04f, 24), rotation: alongX);
    }

    /// <summary>Returns the directions from the centre of an icosahedron to its 12 corners, which are spread evenly.</summary>
    private static IEnumerable<Vector3> EvenDirections()
    {
        const float goldenRatio = 1.618f;
        foreach (var (a, b) in ((float, float)[])[(1, goldenRatio), (1, -goldenRatio), (-1, goldenRatio), (-1, -goldenRatio)])
            foreach (var corner in (Vector3[])[new(0, a, b), new(a, b, 0), new(b, 0, a)])
                yield return corner.Normalized;
    }

    private static Toy MakeMaceHead()
    {
        var head = new Toy("Head").Add(Iron, Ball(HeadRadius, segments: 18));
        var spike = Spike(0.17f, 0.46f);
        var collar = Lathe(8, new(0.22f, -0.06f), new(0.22f, 0.04f), new(0.15f, 0.06f));
        foreach (var direction in EvenDirections())
        {
            var outwards = Quaternion.FromToRotation(Vector3.Up, direction);
            head.Add(Steel, spike, direction * HeadRadius, outwards);
            head.Add(Hazard, collar, direction * (HeadRadius - 0.02f), outwards);
        }

        return head;
    }

    private static Toy MakeMaceArm()
    {
        const int stripes = 7;
        var arm = new Toy("Arm");
        var piece = Lathe(12, new(0.15f, 0), new(0.15f, 1f / stripes));
        for (var i = 0; i < stripes; i++) arm.Add(i % 2 == 0 ? Hazard : White, piece, new(0, 0, i / (float)stripes), alongZ);
        return arm;
    }

    private static Toy MakeBoulder()
    {
        var boulder = new Toy("Boulder").Add(Stone, Ball(BoulderRadius));
        var spot = Lathe(12, Arc(Vector2.Zero, BoulderRadius + 0.012f, 73, 90, 2));
        foreach (var direction in EvenDirections())
            boulder.Add(White, spot, Vector3.Zero, Quaternion.FromToRotation(Vector3.Up, direction));
        return boulder;
    }
}
