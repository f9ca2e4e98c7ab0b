using Rollendra.Engine.Graphics;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>Builds the meshes of marks on the track, such as flat rings, walls of light and arches.</summary>
internal static class MarkMeshes
{
    private const int StepsAround = 48;
    private const int StepsAroundTube = 12;

    /// <summary>A flat ring round the origin.</summary>
    public static Mesh Ring(float inner, float outer) => Strip("Ring", StepsAround + 1, i =>
    {
        var direction = Direction(i, StepsAround);
        return (direction * inner, direction * outer);
    });

    /// <summary>A flat plate with round corners, and a border along the inside of its edge.</summary>
    public static (Mesh Plate, Mesh Border) Plate(float width, float length, float round, float border)
    {
        const int stepsPerCorner = 6;
        const int pointsPerCorner = stepsPerCorner + 1;

        // The last point repeats the first, to close the outline.
        const int pointsAround = 4 * pointsPerCorner + 1;
        var radius = MathF.Min(round, MathF.Min(width, length) / 2);
        var plate = Strip("Plate", pointsAround, i => (Vector3.Zero, PointOnEdge(i, border)));
        var frame = Strip("Border", pointsAround, i => (PointOnEdge(i, border), PointOnEdge(i, inset: 0)));
        return (plate, frame);

        // Runs clockwise, seen from above, and begins at the corner where x and z are positive. Each corner is a quarter of a circle.
        Vector3 PointOnEdge(int i, float inset)
        {
            var corner = i / pointsPerCorner % 4;
            var step = i % pointsPerCorner;
            var (sine, cosine) = MathF.SinCos(MathF.PI / 2 * (corner + step / (float)stepsPerCorner));
            var (x, z) = (width / 2 - radius, length / 2 - radius);
            var center = corner switch
            {
                0 => new Vector3(x, 0, z),
                1 => new Vector3(x, 0, -z),
                2 => new Vector3(-x, 0, -z),
                _ => new Vector3(-x, 0, z),
            };
            return center + new Vector3(sine, 0, cosine) * MathF.Max(radius - inset, 0);
        }
    }

    /// <summary>Flat spiral arms that run from the edge into the middle.</summary>
    public static Mesh Swirl(int arms, float radius) =>
        Procedural.MeshParts.Merge(Enumerable.Range(0, arms).Select(arm => SwirlArm(arm / (float)arms, radius)));

    /// <summary>A spiral arm that gets narrower towards the middle.</summary>
    /// <param name="start">Where the arm begins on the edge, as a fraction of a full turn.</param>
    private static Mesh SwirlArm(float start, float radius)
    {
        const int steps = 32;
        const float turns = 0.8f;
        return Strip("Swirl", steps + 1, i =>
        {
            var fraction = i / (float)steps;
            var (sine, cosine) = MathF.SinCos(MathF.Tau * (start + fraction * turns));
            var outer = new Vector3(sine, 0, cosine) * (radius * (1 - fraction));
            var inner = outer * (0.62f + 0.3f * fraction);
            return (inner, outer);
        });
    }

    /// <summary>The wall of an upright tube round the origin, visible from both sides.</summary>
    public static Mesh Column(float radius, float height) => BothSides(Strip("Column", StepsAround + 1, i =>
    {
        var bottom = Direction(i, StepsAround) * radius;
        return (bottom, bottom + Vector3.Up * height);
    }));

    /// <summary>An upright wall along the x axis, visible from both sides.</summary>
    public static Mesh Wall(float fromX, float toX, float height) => BothSides(Strip("Wall", 2, i =>
    {
        var bottom = new Vector3(i == 0 ? fromX : toX, 0, 0);
        return (bottom, bottom + Vector3.Up * height);
    }));

    /// <summary>An arch over the origin: a tube with a straight post on each side, and a curved part between them.</summary>
    /// <param name="postTop">The height at which the posts end and the curve begins.</param>
    public static Mesh Arch(float halfWidth, float postBottom, float postTop, float archTop, float radius)
    {
        const int bends = 16;
        var line = new List<Vector3> { new(-halfWidth, postBottom, 0) };
        for (var i = 0; i <= bends; i++)
        {
            var angle = MathF.PI * i / bends;
            line.Add(new Vector3(-MathF.Cos(angle) * halfWidth, postTop + MathF.Sin(angle) * (archTop - postTop), 0));
        }

        line.Add(new Vector3(halfWidth, postBottom, 0));
        var arch = ToyShapes.Wire(line, radius, Vector3.Forward, StepsAroundTube);

        // All vertices use the same point of the texture, so the arch has a single colour.
        arch.Uv = new Vector2[arch.Vertices.Length];
        return WithBounds(arch);
    }

    /// <summary>A band between two lines. The texture's lower edge lies along the first line.</summary>
    /// <param name="pointsAt">Returns the points on both lines for an index from 0 to <paramref name="count"/> - 1.</param>
    private static Mesh Strip(string name, int count, Func<int, (Vector3 First, Vector3 Second)> pointsAt)
    {
        var vertices = new List<Vector3>();
        var uv = new List<Vector2>();
        var triangles = new List<int>();
        for (var i = 0; i < count; i++)
        {
            var (first, second) = pointsAt(i);
            vertices.AddRange([first, second]);
            var along = i / (count - 1f);
            uv.AddRange([new Vector2(along, 0), new Vector2(along, 1)]);
            if (i == 0) continue;

            // Two triangles between this pair of points and the previous one.
            var (firstIndex, secondIndex) = (2 * i, 2 * i + 1);
            var (previousFirst, previousSecond) = (2 * i - 2, 2 * i - 1);
            triangles.AddRange([previousFirst, previousSecond, firstIndex, previousSecond, secondIndex, firstIndex]);
        }

        var mesh = new Mesh(name) { Vertices = [.. vertices], Uv = [.. uv], Triangles = [.. triangles] };
        mesh.RecalculateNormals();
        return WithBounds(mesh);
    }

    /// <summary>Adds each triangle once more with its corners in reverse order, so that it also faces the other way.</summary>
    private static Mesh BothSides(Mesh mesh)
    {
        mesh.Triangles = [.. mesh.Triangles, .. mesh.Triangles.Reverse()];
        return mesh;
    }

    private static Mesh WithBounds(Mesh mesh)
    {
        mesh.RecalculateBounds();
        return mesh;
    }

    private static Vector3 Direction(int step, int steps)
    {
        var angle = MathF.Tau * step / steps;
        return new Vector3(MathF.Sin(angle), 0, MathF.Cos(angle));
    }
}
