using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>
/// Turns a grid of points into triangles. A smooth direction shares the corners of neighbouring cells, a flat one gives each strip
/// of cells corners of its own. Only a smooth direction can be wrapped into a ring.
/// </summary>
internal sealed class GridMesh(Func<int, int, VertexResult> getVertex, int w, int h, bool wrapW, bool wrapH, bool clockWise)
{
    private readonly List<VertexResult> corners = [];
    private readonly List<int> triangles = [];
    private readonly List<(int, int)> seams = [];

    public Mesh Build(bool smoothW, bool smoothH, bool adjustNormals)
    {
        switch (smoothW, smoothH)
        {
            case (true, true): Smooth(); break;
            case (false, true): FlatAlongWidth(); break;
            case (true, false): FlatAlongHeight(); break;
            default: Flat(); break;
        }

        var mesh = new Mesh
        {
            Vertices = [.. corners.Select(corner => corner.Vertex)],
            Uv = [.. corners.Select(corner => corner.Uv)],
            Normals = [.. corners.Select(corner => corner.Normal)],
            Triangles = [.. triangles],
        };
        mesh.RecalculateBounds();
        if (corners.TrueForAll(corner => corner.Normal == Vector3.Zero)) mesh.RecalculateNormals();
        if (adjustNormals && seams.Count > 0) JoinNormals(mesh);
        return mesh;
    }

    private void Smooth()
    {
        for (var x = 0; x < w; x++)
        {
            for (var y = 0; y < h; y++)
            {
                corners.Add(getVertex(x, y));
                if ((y == h - 1 && !wrapH) || (x == w - 1 && !wrapW)) continue;

                var (nextX, nextY) = ((x + 1) % w, (y + 1) % h);
                var a = x * h + y;
                var b = nextX * h + y;
                var c = x * h + nextY;
                var d = nextX * h + nextY;
                Quad(a, b, c, d);
                if (x == w - 1) Join(a, b, c, d);
                if (y == h - 1) Join(a, c, b, d);
            }
        }
    }

    private void FlatAlongWidth()
    {
        for (var x = 0; x < w - 1; x++)
        {
            for (var y = 0; y < h; y++)
            {
                corners.Add(getVertex(x, y));
                corners.Add(getVertex(x + 1, y));
                if (y == h - 1 && !wrapH) continue;

                var (a, c) = (2 * (x * h + y), 2 * (x * h + (y + 1) % h));
                Quad(a, a + 1, c, c + 1);
                if (y == h - 1) Join(a, c, a + 1, c + 1);
            }
        }
    }

    private void FlatAlongHeight()
    {
        for (var y = 0; y < h - 1; y++)
        {
            for (var x = 0; x < w; x++)
            {
                corners.Add(getVertex(x, y + 1));
                corners.Add(getVertex(x, y));
                if (x == w - 1 && !wrapW) continue;

                var (a, c) = (2 * (y * w + x), 2 * (y * w + (x + 1) % w));
                Quad(a, a + 1, c, c + 1);
                if (x == w - 1) Join(a, c, a + 1, c + 1);
            }
        }
    }

    private void Flat()
    {
        for (var x = 0; x < w - 1; x++)
        {
            for (var y = 0; y < h - 1; y++)
            {
                var first = corners.Count;
                corners.Add(getVertex(x, y));
                corners.Add(getVertex(x + 1, y));
                corners.Add(getVertex(x, y + 1));
                corners.Add(getVertex(x + 1, y + 1));
                Quad(first, first + 1, first + 2, first + 3);
            }
        }
    }

    private void Quad(int a, int b, int c, int d) => triangles.AddRange(clockWise ? [a, c, d, a, d, b] : [a, d, c, a, b, d]);

    private void Join(int a, int b, int c, int d)
    {
        seams.Add((a, b));
        seams.Add((c, d));
    }

    /// <summary>Gives the corners on both sides of a seam the same normal; otherwise the light would make the seam visible.</summary>
    private void JoinNormals(Mesh mesh)
    {
        var normals = mesh.Normals;
        foreach (var (i, j) in seams) normals[i] = normals[j] = Vector3.Lerp(normals[i], normals[j], 0.5f).Normalized;
        mesh.Normals = normals;
    }
}
