using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>Bands of triangles between two lines of points.</summary>
internal static class Strip
{
    /// <summary>Builds a strip of triangles. Its vertices 2i and 2i + 1 are point i of the first line and point i of the second.</summary>
    /// <param name="wrap">True if the last point of each line repeats its first: the strip is then a closed ring.</param>
    public static Mesh Between(Vector3[] first, Vector3[] second, bool wrap = false)
    {
        var count = 2 * (wrap ? first.Length - 1 : first.Length);
        var vertices = new Vector3[count];
        for (var i = 0; i < count; i++)
        {
            var line = i % 2 == 0 ? first : second;
            vertices[i] = line[i / 2];
        }

        var triangles = new List<int>();
        for (var onFirst = 0; onFirst < 2 * (first.Length - 1); onFirst += 2)
        {
            var onSecond = onFirst + 1;
            var nextOnFirst = (onFirst + 2) % count;
            var nextOnSecond = (onFirst + 3) % count;
            triangles.AddRange(onSecond, onFirst, nextOnFirst, onSecond, nextOnFirst, nextOnSecond);
        }

        var strip = new Mesh { Vertices = vertices, Triangles = [.. triangles] };
        strip.RecalculateNormals();
        strip.RecalculateBounds();
        return strip;
    }

    /// <summary>
    /// Makes the normals at an end of a piece perpendicular to the track. They were calculated from the triangles of this piece alone, and
    /// would otherwise not match those of the next piece.
    /// </summary>
    /// <param name="vertices">The indices of the vertices at that end.</param>
    public static void MakeNormalsPerpendicular(this Mesh mesh, IEnumerable<int> vertices, Vector3 trackDirection)
    {
        var normals = mesh.Normals;
        var direction = trackDirection.Normalized;
        foreach (var i in vertices)
        {
            var alongTrack = direction * Vector3.Dot(normals[i], direction);
            normals[i] = (normals[i] - alongTrack).Normalized;
        }

        mesh.Normals = normals;
    }
}
