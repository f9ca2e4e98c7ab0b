using System.Numerics;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Gives boxes edges that look rounded: faces end a little before their edges, and narrow strips join them.</summary>
internal sealed class BlockWriter(StageWriter stage, SolidField field)
{
    private const float TileSize = 2;
    private const float DarkestFoot = 0.86f;
    private const int Top = 3;

    private readonly List<SurfaceVertex> vertices = stage.Vertices;
    private readonly BoxCutter cutter = new(field);

    /// <summary>The indices of the lower vertices of the strips around the top face.</summary>
    private readonly int[] brim = new int[8];

    public void Write(AlignedBox box)
    {
        foreach (var piece in cutter.Cut(box.Min, box.Max)) AddPiece(box, piece);
    }

    private void AddPiece(AlignedBox box, in BoxPiece piece)
    {
        var first = vertices.Count;
        for (var corner = 0; corner < 8; corner++)
            for (var axis = 0; axis < 3; axis++) AddCorner(box, piece.Place(corner, axis), axis * 2 + (corner >> axis & 1));
        AddBrim(box, first);

        for (var face = 0; face < 6; face++)
        {
            if ((piece.Undrawn >> face & 1) == 1 || box.Looks[face] is not { } look) continue;
            var (i, j) = BoxMesh.Axes(face);
            var at = (face & 1) << face / 2;
            AddFace(box, piece, look, face, first, [at, at | 1 << i, at | 1 << i | 1 << j, at | 1 << j]);
        }

        for (var along = 0; along < 3; along++)
        {
            var (k, j) = ((along + 1) % 3, (along + 2) % 3);
            for (var side = 0; side < 4; side++)
            {
                var (f, g) = (k * 2 + (side & 1), j * 2 + (side >> 1));
                if (!piece.IsOpen(f, g) || Shared(box.Looks[f], box.Looks[g]) is not { } look) continue;
                var at = (side & 1) << k | side >> 1 << j;
                var end = at | 1 << along;
                var isUpper = f == Top || g == Top;
                stage.Quad(look, Edge(at, k, isUpper), Edge(end, k, isUpper), Edge(end, j, isUpper), Edge(at, j, isUpper));
            }
        }

        for (var corner = 0; corner < 8; corner++)
            if (Shared(Shared(Look(corner, 0), Look(corner, 1)), Look(corner, 2)) is { } look)
                stage.Triangle(look, Edge(corner, 0, true), Edge(corner, 1, true), Edge(corner, 2, true));

        int Edge(int corner, int axis, bool isUpper) =>
            isUpper && axis != 1 && (corner & 2) != 0 ? brim[BrimPlace(corner, axis)] : first + corner * 3 + axis;
        MaterialLook? Look(int corner, int axis) => box.Looks[axis * 2 + (corner >> axis & 1)];
    }

    /// <summary>
    /// Adds the lower vertices of the strips around the top face. They have the top's look, not that of the side face below. On the sides
    /// that usually face away from the camera, their normals lean upwards; otherwise single dark pixels would run along each edge.
    /// </summary>
    private void AddBrim(AlignedBox box, int first)
    {
        foreach (var axis in (ReadOnlySpan<int>)[0, 2])
            foreach (var corner in (ReadOnlySpan<int>)[2, 3, 6, 7])
            {
                var place = first + corner * 3 + axis;
                var isPlain = box.Looks[Top] is { IsPlain: true };
                brim[BrimPlace(corner, axis)] = isPlain ? vertices.Count : place;
                if (!isPlain) continue;
                AddCorner(box, vertices[place].Position, axis * 2 + (corner >> axis & 1), Top);
                if (StageWriter.UsualView[axis] * BoxPiece.Outwards(corner, axis) <= 0) continue;
                vertices[^1] = vertices[^1] with { Normal = Vector3.Normalize(vertices[^1].Normal + Vector3.UnitY) };
            }
    }

    private static int BrimPlace(int corner, int axis) => (corner & 1) + (corner >> 1 & 2) + axis * 2;

    /// <summary>The look of the strip between two faces; null if one of the faces is missing.</summary>
    private static MaterialLook? Shared(MaterialLook? a, MaterialLook? b) =>
        a == null || b == null ? null : a.IsPlain ? a : b.IsPlain ? b : a;

    /// <param name="corners">The four corners of the face, in order around it.</param>
    private void AddFace(AlignedBox box, in BoxPiece piece, MaterialLook look, int face, int first, ReadOnlySpan<int> corners)
    {
        Span<int> ring = stackalloc int[12];
        var count = 0;
        var notch = 0;
        for (var i = 0; i < 4; i++)
        {
            var corner = corners[i];
            if (!piece.IsInner(corner, face / 2))
            {
                ring[count++] = first + corner * 3 + face / 2;
                continue;
            }

            notch = count + 1;
            AddNotch(box, piece, look, face, corner, BitOperations.Log2((uint)(corner ^ corners[(i + 3) % 4])));
            for (var k = 3; k > 0; k--) ring[count++] = vertices.Count - k;
        }

        // The triangles fan out from the innermost point of a notch, because only from there the whole face is in sight.
        for (var i = 1; i + 1 < count; i++) stage.Triangle(look, ring[notch], ring[(notch + i) % count], ring[(notch + i + 1) % count]);
    }

    /// <summary>Joins the cuts of two edges at an inner corner. The last three vertices it adds belong to the face's outline.</summary>
    /// <param name="before">The axis along which the face's outline reaches the corner.</param>
    private void AddNotch(AlignedBox box, in BoxPiece piece, MaterialLook look, int face, int corner, int before)
    {
        var after = 3 - face / 2 - before;
        var low = piece.Corner(corner);
        var a = piece.Corner(corner);
        var b = piece.Corner(corner);
        low[face / 2] -= BoxPiece.Outwards(corner, face / 2) * piece.CutAlong(face / 2);
        a[before] -= BoxPiece.Outwards(corner, before) * piece.CutAlong(before);
        b[after] -= BoxPiece.Outwards(corner, after) * piece.CutAlong(after);
        var start = vertices.Count;
        foreach (var axis in (ReadOnlySpan<int>)[before, after]) AddCorner(box, low, axis * 2 + (corner >> axis & 1), face);
        AddCorner(box, a, face);
        AddCorner(box, a + b - piece.Corner(corner), face);
        AddCorner(box, b, face);
        stage.Triangle(look, start, start + 2, start + 3);
        stage.Triangle(look, start + 1, start + 3, start + 4);
    }

    private void AddCorner(AlignedBox box, Vector3 position, int face) => AddCorner(box, position, face, face);

    /// <param name="facing">The face whose normal the vertex gets.</param>
    /// <param name="face">The face whose look the vertex gets.</param>
    private void AddCorner(AlignedBox box, Vector3 position, int facing, int face)
    {
        var height = (position.Y - box.Min.Y) / MathF.Max(box.Max.Y - box.Min.Y, 0.01f);
        var foot = facing switch { Top => 1, 2 => DarkestFoot, _ => DarkestFoot + (1 - DarkestFoot) * height };
        var normal = Vector3.Zero;
        normal[facing / 2] = (facing & 1) * 2 - 1;
        var look = box.Looks[face];
        vertices.Add(stage.Vertex(position, normal, look, foot, look is { IsPlain: true }
            ? Tile(box, position, face) : box.UvAt(face, position)));
    }

    /// <summary>
    /// Tiles lie on one grid for the whole level, so that their seams continue from block to block. But a block as large as one tile shows
    /// exactly one, wherever it lies; otherwise seams would cut through the squares of a chequered floor. Smaller blocks have no seams.
    /// </summary>
    private static Vector2 Tile(AlignedBox box, Vector3 position, int face)
    {
        var size = box.Max - box.Min;
        if (face != Top || MathF.Min(size.X, size.Z) < TileSize - 0.01f) return new Vector2(0.5f);
        var place = new Vector2(position.X, position.Z) / TileSize;
        if (MathF.Max(size.X, size.Z) > TileSize + 0.01f) return place;
        var corner = new Vector2(box.Min.X, box.Min.Z) / TileSize;
        return place - corner + Vector2.Round(corner);
    }
}
