using System.Numerics;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Gives boxes edges that look rounded: faces end a little before their edges, and narrow strips join them. Faces and corners are numbered
/// as in <see cref="BoxPiece"/>.
/// </summary>
internal sealed class BlockWriter(StageWriter stage, SolidField field)
{
    private const float TileSize = 2;

    /// <summary>Two sizes that differ by less than this are the same.</summary>
    private const float SizeTolerance = 0.01f;

    /// <summary>The brightness of a block's underside. Its sides get darker downwards, until they have this brightness too.</summary>
    private const float DarkestFoot = 0.86f;

    /// <summary>The vertical axis, and below it the faces at its ends.</summary>
    private const int Up = 1;
    private const int Bottom = 2;
    private const int Top = 3;

    private readonly List<SurfaceVertex> vertices = stage.Vertices;
    private readonly BoxCutter cutter = new(field);

    /// <summary>The indices of the lower vertices of the strips around the top face, by corner and by the axis of the side face.</summary>
    private readonly int[,] brim = new int[8, 3];

    /// <summary>Where the vertices of the current piece begin; see <see cref="VertexOf"/>.</summary>
    private int firstVertex;

    public void Write(AlignedBox box)
    {
        foreach (var piece in cutter.Cut(box.Min, box.Max)) AddPiece(box, piece);
    }

    /// <summary>Adds the faces of a piece, the strips along its open edges, and the small triangles at its corners.</summary>
    private void AddPiece(AlignedBox box, in BoxPiece piece)
    {
        firstVertex = vertices.Count;
        for (var corner = 0; corner < 8; corner++)
            for (var axis = 0; axis < 3; axis++) AddVertex(box, piece.DrawnCorner(corner, axis), BoxPiece.FaceAt(corner, axis));
        AddBrim(box);

        for (var face = 0; face < 6; face++)
        {
            var isDrawn = (piece.Undrawn >> face & 1) == 0;
            if (isDrawn && box.Looks[face] is { } look) AddFace(box, piece, look, face);
        }

        AddEdgeStrips(box, piece);
        AddCornerTriangles(box);
    }

    /// <summary>Three faces meet in each corner, and each has a vertex of its own there.</summary>
    /// <param name="axis">The axis that is perpendicular to the vertex's face.</param>
    private int VertexOf(int corner, int axis) => firstVertex + corner * 3 + axis;

    /// <summary>
    /// Adds the lower vertices of the strips around the top face. They have the top's look, not that of the side face below. On the sides
    /// that usually face away from the camera, their normals lean upwards; otherwise single dark pixels would run along each edge.
    /// </summary>
    private void AddBrim(AlignedBox box)
    {
        var hasPlainTop = box.Looks[Top] is { IsPlain: true };
        foreach (var axis in (ReadOnlySpan<int>)[0, 2])
            for (var corner = 0; corner < 8; corner++)
            {
                if (BoxPiece.FaceAt(corner, Up) != Top) continue;
                var sideVertex = VertexOf(corner, axis);
                brim[corner, axis] = hasPlainTop ? vertices.Count : sideVertex;
                if (!hasPlainTop) continue;

                AddVertex(box, vertices[sideVertex].Position, BoxPiece.FaceAt(corner, axis), Top);
                var typicallyFacesAway = StageWriter.TypicalViewDirection[axis] * BoxPiece.Outwards(corner, axis) > 0;
                if (!typicallyFacesAway) continue;
                vertices[^1] = vertices[^1] with { Normal = Vector3.Normalize(vertices[^1].Normal + Vector3.UnitY) };
            }
    }

    /// <summary>Joins the faces on both sides of each open edge.</summary>
    private void AddEdgeStrips(AlignedBox box, in BoxPiece piece)
    {
        for (var edgeAxis = 0; edgeAxis < 3; edgeAxis++)
        {
            // Four edges run along each axis, each at the lower or upper end of both other axes.
            var (axisA, axisB) = ((edgeAxis + 1) % 3, (edgeAxis + 2) % 3);
            for (var edge = 0; edge < 4; edge++)
            {
                var (upperA, upperB) = (edge & 1, edge >> 1);
                var (faceA, faceB) = (axisA * 2 + upperA, axisB * 2 + upperB);
                if (!piece.IsOpen(faceA, faceB) || StripLook(box.Looks[faceA], box.Looks[faceB]) is not { } look) continue;

                // The corners at both ends of the edge. A corner's number has one bit for each axis.
                var start = upperA << axisA | upperB << axisB;
                var end = start | 1 << edgeAxis;
                var isAtTop = faceA == Top || faceB == Top;
                var (startA, endA) = (StripVertex(start, axisA, isAtTop), StripVertex(end, axisA, isAtTop));
                var (startB, endB) = (StripVertex(start, axisB, isAtTop), StripVertex(end, axisB, isAtTop));
                stage.AddQuad(look, startA, endA, endB, startB);
            }
        }
    }

    /// <summary>Closes the holes that the strips leave at the corners.</summary>
    private void AddCornerTriangles(AlignedBox box)
    {
        for (var corner = 0; corner < 8; corner++)
        {
            var (lookX, lookY, lookZ) = (LookAt(corner, 0), LookAt(corner, 1), LookAt(corner, 2));
            if (StripLook(StripLook(lookX, lookY), lookZ) is { } look)
                stage.AddTriangle(look, StripVertex(corner, 0, true), StripVertex(corner, 1, true), StripVertex(corner, 2, true));
        }

        MaterialLook? LookAt(int corner, int axis) => box.Looks[BoxPiece.FaceAt(corner, axis)];
    }

    /// <summary>The vertex at which a strip meets a face. On the side faces, strips around the top face use those of the brim.</summary>
    /// <param name="axis">The axis that is perpendicular to the face.</param>
    private int StripVertex(int corner, int axis, bool isAtTop)
    {
        var isOnBrim = isAtTop && axis != Up && BoxPiece.FaceAt(corner, Up) == Top;
        return isOnBrim ? brim[corner, axis] : VertexOf(corner, axis);
    }

    /// <summary>The look of the strip between two faces, a plain one if there is one; null if one of the faces is missing.</summary>
    private static MaterialLook? StripLook(MaterialLook? a, MaterialLook? b)
    {
        if (a == null || b == null) return null;
        return b.IsPlain && !a.IsPlain ? b : a;
    }

    /// <summary>Adds one face. At an inner corner, its outline has a notch.</summary>
    private void AddFace(AlignedBox box, in BoxPiece piece, MaterialLook look, int face)
    {
        // The corners in order around the face. A corner's number has one bit for each axis.
        var axis = face / 2;
        var (first, second) = BoxMesh.Axes(face);
        var lowest = (face & 1) << axis;
        ReadOnlySpan<int> corners = [lowest, lowest | 1 << first, lowest | 1 << first | 1 << second, lowest | 1 << second];

        // Each corner adds one vertex to the outline, or three if the face has a notch there.
        Span<int> outline = stackalloc int[4 * 3];
        var count = 0;
        var fanStart = 0;
        for (var i = 0; i < 4; i++)
        {
            var corner = corners[i];
            if (!piece.IsInner(corner, axis))
            {
                outline[count++] = VertexOf(corner, axis);
                continue;
            }

            // The numbers of neighbouring corners differ in a single bit: that of the axis between them.
            var previous = corners[(i + 3) % 4];
            AddNotch(box, piece, look, face, corner, BitOperations.Log2((uint)(corner ^ previous)));
            fanStart = count + 1;
            for (var vertex = vertices.Count - 3; vertex < vertices.Count; vertex++) outline[count++] = vertex;
        }

        // The triangles fan out from the innermost point of a notch, because only from there the whole face is in sight.
        for (var i = 1; i + 1 < count; i++)
            stage.AddTriangle(look, outline[fanStart], outline[(fanStart + i) % count], outline[(fanStart + i + 1) % count]);
    }

    /// <summary>Joins the cuts of two edges at an inner corner. The last three vertices it adds belong to the face's outline.</summary>
    /// <param name="arrivalAxis">The axis along which the face's outline reaches the corner.</param>
    private void AddNotch(AlignedBox box, in BoxPiece piece, MaterialLook look, int face, int corner, int arrivalAxis)
    {
        // The numbers of the three axes add up to 3.
        var leavingAxis = 3 - face / 2 - arrivalAxis;
        var below = piece.CornerMovedIn(corner, face / 2);
        var arrival = piece.CornerMovedIn(corner, arrivalAxis);
        var leaving = piece.CornerMovedIn(corner, leavingAxis);
        var innermost = arrival + leaving - piece.Corner(corner);

        var start = vertices.Count;
        AddVertex(box, below, BoxPiece.FaceAt(corner, arrivalAxis), face);
        AddVertex(box, below, BoxPiece.FaceAt(corner, leavingAxis), face);
        AddVertex(box, arrival, face);
        AddVertex(box, innermost, face);
        AddVertex(box, leaving, face);
        stage.AddTriangle(look, start, start + 2, start + 3);
        stage.AddTriangle(look, start + 1, start + 3, start + 4);
    }

    private void AddVertex(AlignedBox box, Vector3 position, int face) => AddVertex(box, position, face, face);

    /// <param name="facing">The face whose normal the vertex gets.</param>
    /// <param name="face">The face whose look the vertex gets.</param>
    private void AddVertex(AlignedBox box, Vector3 position, int facing, int face)
    {
        var height = (position.Y - box.Min.Y) / MathF.Max(box.Max.Y - box.Min.Y, 0.01f);
        var brightness = facing switch { Top => 1, Bottom => DarkestFoot, _ => DarkestFoot + (1 - DarkestFoot) * height };
        var normal = Vector3.Zero;
        normal[facing / 2] = (facing & 1) == 1 ? 1 : -1;
        var look = box.Looks[face];
        var uv = look is { IsPlain: true } ? TileUv(box, position, face) : box.UvAt(face, position);
        vertices.Add(stage.MakeVertex(position, normal, look, brightness, uv));
    }

    /// <summary>
    /// Tiles lie on one grid for the whole level, so that their seams continue from block to block. But a block as large as one tile shows
    /// exactly one, wherever it lies; otherwise seams would cut through the squares of a chequered floor. Smaller blocks have no seams.
    /// </summary>
    private static Vector2 TileUv(AlignedBox box, Vector3 position, int face)
    {
        var middleOfTile = new Vector2(0.5f);
        var size = box.Max - box.Min;
        var isSmallerThanTile = MathF.Min(size.X, size.Z) < TileSize - SizeTolerance;
        if (face != Top || isSmallerThanTile) return middleOfTile;

        var onGrid = new Vector2(position.X, position.Z) / TileSize;
        var isLargerThanTile = MathF.Max(size.X, size.Z) > TileSize + SizeTolerance;
        if (isLargerThanTile) return onGrid;

        var corner = new Vector2(box.Min.X, box.Min.Z) / TileSize;
        return onGrid - corner + Vector2.Round(corner);
    }
}
