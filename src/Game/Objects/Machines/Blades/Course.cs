using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>The path of a blade over the floor. It returns the point at any distance from its start, and creates meshes along it.</summary>
internal sealed class Course
{
    private const int MaxStripes = 400;

    /// <summary>
    /// The number of stripes on a closed path is a multiple of this. Several evenly spaced blades can share a ring, and each draws its own
    /// stripes. These coincide for 2, 3, 4 and 6 blades, because the blades are then an even number of stripes apart.
    /// </summary>
    private const int StripesOfRing = 24;

    /// <summary>Larger than any level, and small enough that lengths can't overflow.</summary>
    private const float MaxCoordinate = 100_000;

    private readonly Vector3[] points;
    private readonly float[] distances;

    /// <param name="route">Points of the path. Invalid ones are ignored; without any valid point, the path consists of the origin.</param>
    public Course(IEnumerable<Vector3> route)
    {
        points = [.. route.Where(point => point.IsFinite).Select(point => point.Clamp(-MaxCoordinate, MaxCoordinate)).DefaultIfEmpty()];
        distances = new float[points.Length];
        for (var i = 1; i < points.Length; i++) distances[i] = distances[i - 1] + Vector3.Distance(points[i - 1], points[i]);
    }

    public float Length => distances[^1];

    private bool IsRing => Length > 0 && points[0] == points[^1];

    /// <summary>Returns the point at the given distance from the start, or the nearest end if the distance is outside the path.</summary>
    public Vector3 PointAt(float distance)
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

    /// <summary>Lengthens an open path at both ends by a straight piece. It ends early where a point isn't allowed.</summary>
    public Course Extend(float length, Func<Vector3, bool> isAllowed)
    {
        const float nearEnd = 0.01f;
        const int testedPoints = 20;

        // The added pieces lead down a little: if the path of another blade continues there, different stripes in one plane would flicker.
        const float descent = 0.01f;
        if (IsRing || Length == 0) return this;
        return new Course([.. Continue(PointAt(nearEnd), points[0]), .. points, .. Continue(PointAt(Length - nearEnd), points[^1])]);

        Vector3[] Continue(Vector3 inside, Vector3 end)
        {
            var step = (end - inside).Normalized * (length / testedPoints);
            var steps = 0;
            while (steps < testedPoints && isAllowed(end + step * (steps + 1))) steps++;
            return steps > 0 ? [end + step * steps + Vector3.Down * descent] : [];
        }
    }

    /// <summary>Creates a flat band along the path. Its stripes alternate between the mesh's first and second material.</summary>
    /// <param name="slant">How far the left end of each stripe is ahead of its right end.</param>
    public Mesh Band(float width, float stripeLength, float slant = 0)
    {
        // On an open path, the pattern is the same from both ends: the number of stripes is even, and the first and last are halved. If
        // another blade starts at the opposite end, the stripes of both therefore coincide.
        var multiple = IsRing ? StripesOfRing : 2;
        var stripes = (int)Math.Clamp(MathF.Round(Length / stripeLength / multiple), 1, MaxStripes / multiple) * multiple;
        var halfStripes = 2 * stripes;
        var vertices = new Vector3[2 * (halfStripes + 1)];
        List<int>[] triangles = [[], []];
        for (var i = 0; i <= halfStripes; i++)
        {
            var distance = Length * i / halfStripes;
            var isOpenEnd = i % halfStripes == 0 && !IsRing;
            var halfSlant = isOpenEnd ? 0 : slant / 2;
            var left = 2 * i;
            var right = left + 1;
            vertices[left] = Beside(distance + halfSlant, -width / 2);
            vertices[right] = Beside(distance - halfSlant, width / 2);
            if (i == 0) continue;

            // The halves of the stripes have the materials 0, 1, 1, 0, 0, 1, 1, 0 and so on.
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

    /// <summary>Returns a point beside the path.</summary>
    /// <param name="right">Distance to the right of the path. Negative for points on the left.</param>
    private Vector3 Beside(float distance, float right)
    {
        var ahead = PointAtWrapped(distance + MathF.Abs(right)) - PointAtWrapped(distance - MathF.Abs(right));
        return PointAtWrapped(distance) + Vector3.Cross(Vector3.Up, ahead).Normalized * right;
    }

    /// <summary>Like <see cref="PointAt"/>, but on a closed path, distances beyond the end continue at the start.</summary>
    private Vector3 PointAtWrapped(float distance) => PointAt(IsRing ? distance - Length * MathF.Floor(distance / Length) : distance);
}
