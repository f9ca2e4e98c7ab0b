using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>Cuts a ball of radius 1 into uneven pieces that all meet in its middle.</summary>
internal static class ShardMeshes
{
    private const int Count = 10;

    /// <summary>How far the centres of the pieces are moved away from an even distribution.</summary>
    private const float Unevenness = 0.45f;

    /// <summary>In radians. Points that are this far apart on a spiral never line up.</summary>
    private const float GoldenAngle = 2.39996f;
    private const int StepsAlongEdge = 3;
    private const int Rings = 2;

    private static readonly Lazy<Mesh[]> pieces = new(Cut);

    public static Mesh[] Pieces => pieces.Value;

    private static Mesh[] Cut()
    {
        var random = new Random(7);
        var middles = Enumerable.Range(0, Count).Select(i => PlaceMiddle(i, random)).ToArray();
        return [.. middles.Select(middle => CutPiece(middle, middles))];
    }

    /// <summary>The centre of a piece. The centres lie on a spiral from pole to pole, which spreads them evenly.</summary>
    private static Vector3 PlaceMiddle(int i, Random random)
    {
        var height = 1 - 2 * (i + 0.5f) / Count;
        var (sine, cosine) = MathF.SinCos(i * GoldenAngle);
        var radius = MathF.Sqrt(1 - height * height);
        var stray = new Vector3(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f, random.NextSingle() - 0.5f) * Unevenness;
        return (new Vector3(cosine * radius, height, sine * radius) + stray).Normalized;
    }

    /// <summary>The part of the ball that is nearer to one centre than to all others. Its edges lie on great circles.</summary>
    private static Mesh CutPiece(Vector3 middle, Vector3[] middles)
    {
        var right = Vector3.Cross(MathF.Abs(middle.y) > 0.9f ? Vector3.Right : Vector3.Up, middle).Normalized;
        var up = Vector3.Cross(middle, right);

        // A square that is larger than any piece. It is cut in the middle between this centre and each of the others.
        const float halfSize = 4;
        List<Vector3> outline =
        [
            middle - (right + up) * halfSize, middle + (right - up) * halfSize,
            middle + (right + up) * halfSize, middle + (up - right) * halfSize,
        ];
        foreach (var other in middles)
            if (!other.Equals(middle)) outline = Clip(outline, middle - other);
        return Build(middle, outline);
    }

    /// <summary>Keeps what lies in front of a plane through the origin.</summary>
    private static List<Vector3> Clip(List<Vector3> outline, Vector3 inwards)
    {
        List<Vector3> kept = [];
        for (var i = 0; i < outline.Count; i++)
        {
            var (from, to) = (outline[i], outline[(i + 1) % outline.Count]);
            var start = Vector3.Dot(from, inwards);
            var end = Vector3.Dot(to, inwards);
            var (startsInFront, endsInFront) = (start >= 0, end >= 0);
            if (startsInFront) kept.Add(from);
            if (startsInFront != endsInFront) kept.Add(from + (to - from) * (start / (start - end)));
        }

        return kept;
    }

    /// <summary>Fills the outline with a part of the ball's surface, and adds the broken sides down to the ball's middle.</summary>
    private static Mesh Build(Vector3 middle, List<Vector3> outline)
    {
        var rim = new List<Vector3>();
        for (var i = 0; i < outline.Count; i++)
            for (var step = 0; step < StepsAlongEdge; step++)
                rim.Add(Vector3.Lerp(outline[i], outline[(i + 1) % outline.Count], step / (float)StepsAlongEdge));

        var vertices = new List<Vector3> { middle };
        var triangles = new List<int>();
        for (var ring = 1; ring <= Rings; ring++)
            vertices.AddRange(rim.Select(point => Vector3.Lerp(middle, point, ring / (float)Rings).Normalized));
        for (var i = 0; i < rim.Count; i++)
        {
            var next = (i + 1) % rim.Count;
            triangles.AddRange([0, 1 + i, 1 + next]);
            for (var ring = 1; ring < Rings; ring++)
            {
                var (inner, outer) = (1 + (ring - 1) * rim.Count, 1 + ring * rim.Count);
                triangles.AddRange([inner + i, outer + i, outer + next, inner + i, outer + next, inner + next]);
            }

            // The broken sides get vertices of their own, so that their edges look sharp.
            var outermost = 1 + (Rings - 1) * rim.Count;
            var first = vertices.Count;
            vertices.AddRange([vertices[outermost + i], Vector3.Zero, vertices[outermost + next]]);
            triangles.AddRange([first, first + 1, first + 2]);
        }

        var mesh = new Mesh("Shard") { Vertices = [.. vertices], Triangles = [.. triangles] };
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;
    }
}
