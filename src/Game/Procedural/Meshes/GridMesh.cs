using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>
/// Turns a grid of points into triangles. A smooth direction shares the corners of neighbouring cells, a flat one gives each strip
/// of cells corners of its own. Only a smooth direction can be wrapped into a ring.
/// </summary>
internal sealed class GridMesh(
    Func<int, int, VertexResult> getVertex, int width, int height, bool wrapWidth, bool wrapHeight, bool clockWise)
{
    private readonly List<VertexResult> corners = [];
    private readonly List<int> triangles = [];

    /// <summary>Pairs of corners that lie next to each other where the grid is wrapped.</summary>
    private readonly List<(int, int)> seams = [];

    /// <summary>Makes the mesh. Along a smooth direction, neighbouring faces share their corners; otherwise each has its own.</summary>
    public Mesh Build(bool smoothWidth, bool smoothHeight, bool adjustNormals)
    {
        switch (smoothWidth, smoothHeight)
        {
            case (true, true): FillSmooth(); break;
            case (false, true): FillFlatAlongWidth(); break;
            case (true, false): FillFlatAlongHeight(); break;
            default: FillFlat(); break;
        }

        var mesh = new Mesh
        {
            Vertices = [.. corners.Select(corner => corner.Vertex)],
            Uv = [.. corners.Select(corner => corner.Uv)],
            Normals = [.. corners.Select(corner => corner.Normal)],
            Triangles = [.. triangles],
        };
        mesh.RecalculateBounds();
        var lacksNormals = corners.TrueForAll(corner => corner.Normal == Vector3.Zero);
        if (lacksNormals) mesh.RecalculateNormals();
        if (adjustNormals && seams.Count > 0) JoinNormals(mesh);
        return mesh;
    }

    /// <summary>Adds each grid point as one corner, column by column.</summary>
    private void FillSmooth()
    {
        for (var x = 0; x < width; x++)
        {
            for (var y = 0; y < height; y++)
            {
                corners.Add(getVertex(x, y));
                var (isLastX, isLastY) = (x == width - 1, y == height - 1);
                if ((isLastY && !wrapHeight) || (isLastX && !wrapWidth)) continue;

                var (nextX, nextY) = ((x + 1) % width, (y + 1) % height);
                var corner = x * height + y;
                var atNextX = nextX * height + y;
                var atNextY = x * height + nextY;
                var opposite = nextX * height + nextY;
                AddCell(corner, atNextX, atNextY, opposite);
                if (isLastX) seams.AddRange((corner, atNextX), (atNextY, opposite));
                if (isLastY) seams.AddRange((corner, atNextY), (atNextX, opposite));
            }
        }
    }

    /// <summary>Adds two corners for each point of a strip between two columns, so that the strips share none.</summary>
    private void FillFlatAlongWidth()
    {
        for (var x = 0; x < width - 1; x++)
        {
            for (var y = 0; y < height; y++)
            {
                corners.Add(getVertex(x, y));
                corners.Add(getVertex(x + 1, y));
                var isLast = y == height - 1;
                if (isLast && !wrapHeight) continue;

                var pair = 2 * (x * height + y);
                var nextPair = 2 * (x * height + (y + 1) % height);
                AddCell(pair, pair + 1, nextPair, nextPair + 1);
                if (isLast) seams.AddRange((pair, nextPair), (pair + 1, nextPair + 1));
            }
        }
    }

    /// <summary>Adds two corners for each point of a strip between two rows, so that the strips share none.</summary>
    private void FillFlatAlongHeight()
    {
        for (var y = 0; y < height - 1; y++)
        {
            for (var x = 0; x < width; x++)
            {
                // In this order, the triangles face the same side as those of the other grids.
                corners.Add(getVertex(x, y + 1));
                corners.Add(getVertex(x, y));
                var isLast = x == width - 1;
                if (isLast && !wrapWidth) continue;

                var pair = 2 * (y * width + x);
                var nextPair = 2 * (y * width + (x + 1) % width);
                AddCell(pair, pair + 1, nextPair, nextPair + 1);
                if (isLast) seams.AddRange((pair, nextPair), (pair + 1, nextPair + 1));
            }
        }
    }

    /// <summary>Adds four corners for each cell, so that the cells share none.</summary>
    private void FillFlat()
    {
        for (var x = 0; x < width - 1; x++)
        {
            for (var y = 0; y < height - 1; y++)
            {
                var first = corners.Count;
                corners.Add(getVertex(x, y));
                corners.Add(getVertex(x + 1, y));
                corners.Add(getVertex(x, y + 1));
                corners.Add(getVertex(x + 1, y + 1));
                AddCell(first, first + 1, first + 2, first + 3);
            }
        }
    }

    /// <summary>Adds two triangles between four corners, of which d lies opposite to a.</summary>
    private void AddCell(int a, int b, int c, int d) => triangles.AddRange(clockWise ? [a, c, d, a, d, b] : [a, d, c, a, b, d]);

    /// <summary>Gives the corners on both sides of a seam the same normal; otherwise the light would make the seam visible.</summary>
    private void JoinNormals(Mesh mesh)
    {
        var normals = mesh.Normals;
        foreach (var (i, j) in seams)
        {
            var average = Vector3.Lerp(normals[i], normals[j], 0.5f).Normalized;
            normals[i] = normals[j] = average;
        }

        mesh.Normals = normals;
    }
}
