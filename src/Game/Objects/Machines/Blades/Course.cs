using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>The path of a blade over the floor. Its points are found by their distance from the start.</summary>
internal sealed class Course
{
    private const int MostPieces = 400;

    /// <summary>
    /// A closed course has a multiple of this many pieces, so that two, three, four or six blades on the same ring draw the same stripes.
    /// </summary>
    private const int PiecesOfRing = 24;

    /// <summary>Far beyond every level, and near enough that lengths don't overflow.</summary>
    private const float Farthest = 100_000;

    private readonly Vector3[] points;
    private readonly float[] distances;

    public Course(IEnumerable<Vector3> way)
    {
        points = [.. way.Where(point => point.IsFinite).Select(point => point.Clamp(-Farthest, Farthest)).DefaultIfEmpty()];
        distances = new float[points.Length];
        for (var i = 1; i < points.Length; i++) distances[i] = distances[i - 1] + Vector3.Distance(points[i - 1], points[i]);
    }

    public float Length => distances[^1];

    private bool IsRing => Length > 0 && points[0] == points[^1];

    /// <summary>The point at a distance from the start. Distances outside the course return its first or last point.</summary>
    public Vector3 this[float distance]
    {
        get
        {
            var found = Array.BinarySearch(distances, distance);
            if (found >= 0) return points[found];
            var next = ~found;
            if (next == 0) return points[0];
            if (next == points.Length) return points[^1];
            return Vector3.Lerp(points[next - 1], points[next], (distance - distances[next - 1]) / (distances[next] - distances[next - 1]));
        }
    }

    /// <summary>A flat band along the course, made of pieces that belong to the mesh's first and second material in turn.</summary>
    /// <param name="slant">By how much the left edge of each piece is ahead of the right one.</param>
    public Mesh Band(float width, float pieceLength, float slant = 0)
    {
        // The band begins and ends in the middle of a piece, so that a blade that runs the other way draws the same stripes.
        var unit = IsRing ? PiecesOfRing : 2;
        var pieces = (int)Math.Clamp(MathF.Round(Length / pieceLength / unit), 1, MostPieces / unit) * unit;
        var steps = 2 * pieces;
        var vertices = new Vector3[2 * (steps + 1)];
        List<int>[] parts = [[], []];
        for (var i = 0; i <= steps; i++)
        {
            var at = Length * i / steps;
            var lead = i % steps == 0 && !IsRing ? 0 : slant / 2;
            vertices[2 * i] = Beside(at + lead, -width / 2);
            vertices[2 * i + 1] = Beside(at - lead, width / 2);
            if (i > 0) parts[i / 2 % 2].AddRange(2 * i - 2, 2 * i, 2 * i - 1, 2 * i - 1, 2 * i, 2 * i + 1);
        }

        var mesh = new Mesh("Band") { Vertices = vertices, Normals = Array.ConvertAll(vertices, _ => Vector3.Up) };
        for (var i = 0; i < parts.Length; i++) mesh.SetTriangles([.. parts[i]], i);
        mesh.RecalculateBounds();
        return mesh;
    }

    private Vector3 Beside(float distance, float right)
    {
        var ahead = At(distance + MathF.Abs(right)) - At(distance - MathF.Abs(right));
        return At(distance) + Vector3.Cross(Vector3.Up, ahead).Normalized * right;
    }

    /// <summary>On a closed course, distances beyond the end start again at the beginning.</summary>
    private Vector3 At(float distance) => this[IsRing ? distance - Length * MathF.Floor(distance / Length) : distance];
}
