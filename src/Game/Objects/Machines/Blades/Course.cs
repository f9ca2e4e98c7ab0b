using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>The path of a blade over the floor. Its points are found by their distance from the start.</summary>
internal sealed class Course
{
    private const int MaxPieces = 400;

    /// <summary>
    /// A closed course has a multiple of this many pieces, so that two, three, four or six blades on the same ring draw the same stripes.
    /// </summary>
    private const int PiecesOfRing = 24;

    /// <summary>Far beyond every level, and near enough that lengths don't overflow.</summary>
    private const float MaxCoordinate = 100_000;

    private readonly Vector3[] points;
    private readonly float[] distances;

    /// <param name="route">May hold anything. Without any finite point, the course is the origin alone.</param>
    public Course(IEnumerable<Vector3> route)
    {
        points = [.. route.Where(point => point.IsFinite).Select(point => point.Clamp(-MaxCoordinate, MaxCoordinate)).DefaultIfEmpty()];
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

            // If the search finds nothing, it returns the complement of the index of the next larger element.
            var next = ~found;
            if (next == 0) return points[0];
            if (next == points.Length) return points[^1];

            var previous = next - 1;
            var part = (distance - distances[previous]) / (distances[next] - distances[previous]);
            return Vector3.Lerp(points[previous], points[next], part);
        }
    }

    /// <summary>A flat band along the course, made of pieces that belong to the mesh's first and second material in turn.</summary>
    /// <param name="slant">By how much the left edge of each piece is ahead of the right one.</param>
    public Mesh Band(float width, float pieceLength, float slant = 0)
    {
        // The number of pieces is even, and the band begins and ends with half a piece, so that a blade that runs the other way draws the
        // same stripes.
        var multiple = IsRing ? PiecesOfRing : 2;
        var pieces = (int)Math.Clamp(MathF.Round(Length / pieceLength / multiple), 1, MaxPieces / multiple) * multiple;
        var halves = 2 * pieces;
        var vertices = new Vector3[2 * (halves + 1)];
        List<int>[] triangles = [[], []];
        for (var i = 0; i <= halves; i++)
        {
            var distance = Length * i / halves;
            var isOpenEnd = i % halves == 0 && !IsRing;
            var halfSlant = isOpenEnd ? 0 : slant / 2;
            var left = 2 * i;
            var right = left + 1;
            vertices[left] = Beside(distance + halfSlant, -width / 2);
            vertices[right] = Beside(distance - halfSlant, width / 2);
            if (i == 0) continue;

            // After the first half, always two halves in turn have the same material.
            var material = i / 2 % 2;
            var previousLeft = left - 2;
            var previousRight = right - 2;
            triangles[material].AddRange(previousLeft, left, previousRight, previousRight, left, right);
        }

        var mesh = new Mesh("Band") { Vertices = vertices, Normals = Array.ConvertAll(vertices, _ => Vector3.Up) };
        for (var material = 0; material < triangles.Length; material++) mesh.SetTriangles([.. triangles[material]], material);
        mesh.RecalculateBounds();
        return mesh;
    }

    /// <param name="right">How far to the right of the course the point is; below 0, it is on the left.</param>
    private Vector3 Beside(float distance, float right)
    {
        var ahead = At(distance + MathF.Abs(right)) - At(distance - MathF.Abs(right));
        return At(distance) + Vector3.Cross(Vector3.Up, ahead).Normalized * right;
    }

    /// <summary>On a closed course, distances beyond the end start again at the beginning.</summary>
    private Vector3 At(float distance) => this[IsRing ? distance - Length * MathF.Floor(distance / Length) : distance];
}
