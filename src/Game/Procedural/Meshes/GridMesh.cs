using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>
/// Builds a mesh from a grid of points. Its width and its height can each be smooth or flat. In a smooth direction, neighbouring cells
/// share their vertices and look like one bent surface. In a flat one they don't, so that edges are visible. Only smooth directions can
/// be wrapped into a ring.
/// </summary>
internal sealed class GridMesh(
    Func<int, int, VertexResult> getVertex, int width, int height, bool wrapWidth, bool wrapHeight, bool clockWise)
{
    private readonly List<VertexResult> corners = [];
    private readonly List<int> triangles = [];

    /// <summary>
    /// Pairs of vertices in the last and first column (or row) of a wrapped grid. They usually lie in the same place, so they need the same
    /// normal.
    /// </summary>
    private readonly List<(int, int)> seams = [];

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

    /// <summary>Adds one vertex for each grid point, column by column. All cells share them.</summary>
    private void FillSmooth()
    {
        for (var x = 0; x < width; x++)
        {
            for (var y = 0; y < height; y++)
            {
                corners.Add(getVertex(x, y));
                var (isLastX, isLastY) = (x == width - 1, y == height - 1);
                if ((isLastY && !wrapHeight) || (isLastX && !wrapWidth)) continue;

                // In a wrapped grid, the cells after the last column or row lead back to the first one.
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

    /// <summary>Adds a separate strip of cells between every two neighbouring columns. It has two vertices in each row.</summary>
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

                var vertex = 2 * (x * height + y);
                var inNextRow = 2 * (x * height + (y + 1) % height);
                AddCell(vertex, vertex + 1, inNextRow, inNextRow + 1);
                if (isLast) seams.AddRange((vertex, inNextRow), (vertex + 1, inNextRow + 1));
            }
        }
    }

    /// <summary>Adds a separate strip of cells between every two neighbouring rows. It has two vertices in each column.</summary>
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

                var vertex = 2 * (y * width + x);
                var inNextColumn = 2 * (y * width + (x + 1) % width);
                AddCell(vertex, vertex + 1, inNextColumn, inNextColumn + 1);
                if (isLast) seams.AddRange((vertex, inNextColumn), (vertex + 1, inNextColumn + 1));
            }
        }
    }

    /// <summary>Adds four vertices for each cell, so that cells don't share any.</summary>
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

    /// <summary>Gives both vertices of each seam pair the same normal. Otherwise an edge would be visible there.</summary>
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
