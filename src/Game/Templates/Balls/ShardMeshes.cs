using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>Shards of a ball of radius 1. Each is the Voronoi cell of a seed point on the surface and extends to the centre.</summary>
internal static class ShardMeshes
{
    private const int Count = 10;

    /// <summary>Range of each seed's random offset on each axis. The offsets make the shards differ in size.</summary>
    private const float Unevenness = 0.45f;

    /// <summary>The golden angle in radians. Points that are this far apart on a spiral are spread evenly.</summary>
    private const float GoldenAngle = 2.39996f;
    private const int StepsAlongEdge = 3;
    private const int Rings = 2;

    private static readonly Lazy<Mesh[]> pieces = new(Cut);

    public static Mesh[] Pieces => pieces.Value;

    private static Mesh[] Cut()
    {
        var random = new Random(7);
        var seeds = Enumerable.Range(0, Count).Select(i => PlaceSeed(i, random)).ToArray();
        return [.. seeds.Select(seed => CutPiece(seed, seeds))];
    }

    /// <summary>Returns a point on the surface, close to a spiral that runs from pole to pole.</summary>
    private static Vector3 PlaceSeed(int i, Random random)
    {
        var height = 1 - 2 * (i + 0.5f) / Count;
        var (sine, cosine) = MathF.SinCos(i * GoldenAngle);
        var radius = MathF.Sqrt(1 - height * height);
        var offset = new Vector3(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f, random.NextSingle() - 0.5f) * Unevenness;
        return (new Vector3(cosine * radius, height, sine * radius) + offset).Normalized;
    }

    private static Mesh CutPiece(Vector3 seed, Vector3[] seeds)
    {
        var right = Vector3.Cross(MathF.Abs(seed.y) > 0.9f ? Vector3.Right : Vector3.Up, seed).Normalized;
        var up = Vector3.Cross(seed, right);

        // Start with a square that touches the ball at the seed and is larger than any shard. Then, for each other seed, cut off the part
        // that is closer to that one.
        const float halfSize = 4;
        List<Vector3> outline =
        [
            seed - (right + up) * halfSize, seed + (right - up) * halfSize,
            seed + (right + up) * halfSize, seed + (up - right) * halfSize,
        ];
        foreach (var other in seeds)
            if (!other.Equals(seed)) outline = Clip(outline, seed - other);
        return MakeShard(seed, outline);
    }

    /// <summary>Clips a polygon at a plane through the origin. Keeps the side to which the plane's normal points.</summary>
    private static List<Vector3> Clip(List<Vector3> outline, Vector3 planeNormal)
    {
        List<Vector3> kept = [];
        for (var i = 0; i < outline.Count; i++)
        {
            var (from, to) = (outline[i], outline[(i + 1) % outline.Count]);
            var fromHeight = Vector3.Dot(from, planeNormal);
            var toHeight = Vector3.Dot(to, planeNormal);
            var (startsInFront, endsInFront) = (fromHeight >= 0, toHeight >= 0);
            if (startsInFront) kept.Add(from);
            if (startsInFront != endsInFront) kept.Add(from + (to - from) * (fromHeight / (fromHeight - toHeight)));
        }

        return kept;
    }

    /// <summary>Makes the curved surface of a shard, and its flat sides, which meet at the centre of the ball.</summary>
    private static Mesh MakeShard(Vector3 seed, List<Vector3> outline)
    {
        var rim = new List<Vector3>();
        for (var i = 0; i < outline.Count; i++)
            for (var step = 0; step < StepsAlongEdge; step++)
                rim.Add(Vector3.Lerp(outline[i], outline[(i + 1) % outline.Count], step / (float)StepsAlongEdge));

        var vertices = new List<Vector3> { seed };
        var triangles = new List<int>();
        for (var ring = 1; ring <= Rings; ring++)
            vertices.AddRange(rim.Select(point => Vector3.Lerp(seed, point, ring / (float)Rings).Normalized));
        for (var i = 0; i < rim.Count; i++)
        {
            var next = (i + 1) % rim.Count;
            triangles.AddRange([0, 1 + i, 1 + next]);
            for (var ring = 1; ring < Rings; ring++)
            {
                var (inner, outer) = (StartOfRing(ring), StartOfRing(ring + 1));
                triangles.AddRange([inner + i, outer + i, outer + next, inner + i, outer + next, inner + next]);
            }

            // The flat sides have their own vertices. Shared ones would smooth the edges.
            var outermost = StartOfRing(Rings);
            var first = vertices.Count;
            vertices.AddRange([vertices[outermost + i], Vector3.Zero, vertices[outermost + next]]);
            triangles.AddRange([first, first + 1, first + 2]);
        }

        var mesh = new Mesh("Shard") { Vertices = [.. vertices], Triangles = [.. triangles] };
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;

        // Vertex 0 is the seed, in the middle of the curved surface. The rings around it have as many vertices as the rim.
        int StartOfRing(int ring) => 1 + (ring - 1) * rim.Count;
    }
}
