using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Writes boxes with bevelled edges, so that they look rounded: each face ends a little before its edges, and narrow strips close the gaps.
/// Faces and corners are numbered as in <see cref="BoxPiece"/>.
/// </summary>
internal sealed class BlockWriter(StageWriter stage, SolidField field)
{
    /// <summary>The brightness of a block's underside. Its sides get darker downwards, until they have this brightness too.</summary>
    private const float BottomBrightness = 0.86f;

    /// <summary>How far the triangles of <see cref="AddBevelEnds"/> lie in front of the face that they cover.</summary>
    private const float BevelEndDistance = 0.0015f;
    private const int VerticalAxis = 1, BottomFace = 2, TopFace = 3;

    private readonly List<SurfaceVertex> vertices = stage.Vertices;
    private readonly BoxCutter cutter = new(field);

    /// <summary>Where the bevels around the top face meet the side faces: vertices by corner and by normal axis of the side face.</summary>
    private readonly int[,] topBevelVertices = new int[8, 3];

    /// <summary>The index of the current piece's first vertex.</summary>
    private int firstVertex;

    public void Write(AlignedBox box, StagePart part)
    {
        foreach (var piece in cutter.Cut(box.Min, box.Max, part)) AddPiece(box, piece);
    }

    /// <summary>Adds the faces of a piece, its bevels, and the small triangles that close its corners.</summary>
    private void AddPiece(AlignedBox box, in BoxPiece piece)
    {
        // Each corner gets three vertices, one for each of its faces.
        firstVertex = vertices.Count;
        for (var corner = 0; corner < 8; corner++)
            for (var axis = 0; axis < 3; axis++) AddVertex(box, piece.DrawnCorner(corner, axis), BoxPiece.FaceAt(corner, axis));
        AddTopBevelVertices(box);

        for (var face = 0; face < 6; face++)
        {
            var isHidden = (piece.HiddenFaces >> face & 1) == 1;
            if (!isHidden && box.Looks[face] is { } look) AddFace(box, piece, look, face);
        }

        AddBevels(box, piece);
        AddCornerTriangles(box);
        AddBevelEnds(box, piece);
    }

    /// <summary>Returns the vertex that a corner has for one of its three faces.</summary>
    private int VertexOf(int corner, int normalAxis) => firstVertex + corner * 3 + normalAxis;

    /// <summary>
    /// Fills <see cref="topBevelVertices"/>. If the top face is plain, the bevels around it get its material; otherwise only those at sides
    /// that face away do. Vertices store the material, so these bevels can't share vertices with the side faces.
    /// </summary>
    private void AddTopBevelVertices(AlignedBox box)
    {
        var hasPlainTop = box.Looks[TopFace] is { IsPlain: true };
        foreach (var axis in (ReadOnlySpan<int>)[0, 2])
            for (var corner = 0; corner < 8; corner++)
            {
                if (BoxPiece.FaceAt(corner, VerticalAxis) != TopFace) continue;
                var sideVertex = VertexOf(corner, axis);
                var sideFace = BoxPiece.FaceAt(corner, axis);
                var hasTopMaterial = hasPlainTop || TypicallyFacesAway(sideFace);
                topBevelVertices[corner, axis] = hasTopMaterial ? vertices.Count : sideVertex;
                if (!hasTopMaterial) continue;

                AddVertex(box, vertices[sideVertex].Position, normalFace: sideFace, materialFace: TopFace);

                // On sides that usually face away from the camera, the bevel would show as dark pixels. So its normal leans upwards, and it
                // gets the texture coordinates of the top face's border, because a seam may run along the edge itself.
                if (!TypicallyFacesAway(sideFace)) continue;
                var normal = Vector3.Normalize(vertices[^1].Normal + Vector3.UnitY);
                vertices[^1] = vertices[^1] with { Normal = normal, Uv = vertices[VertexOf(corner, VerticalAxis)].Uv };
            }
    }

    /// <summary>Adds a strip between the two faces at each bevelled edge.</summary>
    private void AddBevels(AlignedBox box, in BoxPiece piece)
    {
        for (var edgeAxis = 0; edgeAxis < 3; edgeAxis++)
        {
            // Four edges run along each axis. On both other axes, they lie at the lower (0) or upper (1) side of the box.
            var (axisA, axisB) = ((edgeAxis + 1) % 3, (edgeAxis + 2) % 3);
            for (var sideB = 0; sideB < 2; sideB++)
                for (var sideA = 0; sideA < 2; sideA++)
                {
                    var faceA = axisA * 2 + sideA;
                    var faceB = axisB * 2 + sideB;
                    if (!piece.HasBevel(faceA, faceB)) continue;
                    if (ChooseBevelLook(box, faceA, faceB) is not { } look) continue;

                    // The corners between which the edge runs. Their numbers have one bit for each axis.
                    var start = sideA << axisA | sideB << axisB;
                    var end = start | 1 << edgeAxis;
                    var isAtTop = faceA == TopFace || faceB == TopFace;
                    var startA = BevelVertex(start, axisA, isAtTop);
                    var endA = BevelVertex(end, axisA, isAtTop);
                    var startB = BevelVertex(start, axisB, isAtTop);
                    var endB = BevelVertex(end, axisB, isAtTop);
                    stage.AddQuad(look, startA, endA, endB, startB);
                }
        }
    }

    /// <summary>Closes the triangular holes between the bevels at each corner, with a plain material if one of the faces has one.</summary>
    private void AddCornerTriangles(AlignedBox box)
    {
        for (var corner = 0; corner < 8; corner++)
        {
            var (faceX, faceY, faceZ) = (BoxPiece.FaceAt(corner, 0), BoxPiece.FaceAt(corner, 1), BoxPiece.FaceAt(corner, 2));
            var lookX = ChooseBevelLook(box, faceX, faceY);
            var lookZ = ChooseBevelLook(box, faceZ, faceY);
            if (ChooseLook(lookX, lookZ) is not { } look) continue;
            var vertexX = BevelVertex(corner, 0, isAtTop: true);
            var vertexY = BevelVertex(corner, 1, isAtTop: true);
            var vertexZ = BevelVertex(corner, 2, isAtTop: true);
            stage.AddTriangle(look, vertexX, vertexY, vertexZ);
        }
    }

    /// <summary>
    /// Where a neighbour's bevel ends at a side face, a small triangle of that face shows. Covers it with one that continues the bevel, in
    /// the material of the top face. Does the same at top faces between two pieces of the box.
    /// </summary>
    private void AddBevelEnds(AlignedBox box, in BoxPiece piece)
    {
        if (box.Looks[TopFace] is not { } look) return;
        for (var corner = 0; corner < 8; corner++)
        {
            if (BoxPiece.FaceAt(corner, VerticalAxis) != TopFace) continue;
            for (var axis = 0; axis < 3; axis++)
            {
                var isSideOrSplit = axis != VerticalAxis || piece.IsSplitFace(corner, axis);
                if (!isSideOrSplit || !piece.IsBevelEnd(corner, axis)) continue;

                // The bevel's normal, but leaning out of the face a little, so that AddTriangle() finds the visible side.
                var normal = new Vector3(BoxPiece.Outwards(corner, 0), BoxPiece.Outwards(corner, 1), BoxPiece.Outwards(corner, 2));
                var distance = Vector3.Zero;
                distance[axis] = normal[axis] * BevelEndDistance;
                normal[axis] *= 0.1f;
                normal = Vector3.Normalize(normal);
                var start = vertices.Count;
                AddVertex(box, piece.Corner(corner) + distance, TopFace);
                AddVertex(box, piece.CornerMovedIn(corner, (axis + 1) % 3) + distance, TopFace);
                AddVertex(box, piece.CornerMovedIn(corner, (axis + 2) % 3) + distance, TopFace);
                for (var i = start; i < start + 3; i++) vertices[i] = vertices[i] with { Normal = normal };
                stage.AddTriangle(look, start, start + 1, start + 2);
            }
        }
    }

    /// <summary>Returns the vertex at which a bevel meets a face.</summary>
    /// <param name="isAtTop">Whether the bevel borders on the top face. Has no effect at the lower corners.</param>
    private int BevelVertex(int corner, int normalAxis, bool isAtTop)
    {
        var isBelowTopBevel = isAtTop && normalAxis != VerticalAxis && BoxPiece.FaceAt(corner, VerticalAxis) == TopFace;
        return isBelowTopBevel ? topBevelVertices[corner, normalAxis] : VertexOf(corner, normalAxis);
    }

    /// <summary>Whether this side usually can't be seen. Of the bevel above it, single pixels remain visible.</summary>
    private static bool TypicallyFacesAway(int sideFace)
    {
        var outwards = (sideFace & 1) == 1 ? 1 : -1;
        return StageWriter.TypicalViewDirection[sideFace / 2] * outwards > 0;
    }

    /// <summary>Chooses the material for the bevel between two faces. Null if one of them is missing.</summary>
    private static MaterialLook? ChooseBevelLook(AlignedBox box, int faceA, int faceB)
    {
        var (lookA, lookB) = (box.Looks[faceA], box.Looks[faceB]);
        if (lookA == null || lookB == null) return null;
        if (faceA == TopFace && TypicallyFacesAway(faceB)) return lookA;
        if (faceB == TopFace && TypicallyFacesAway(faceA)) return lookB;
        return ChooseLook(lookA, lookB);
    }

    /// <summary>Chooses the material for a bevel between two faces, a plain one if possible. Null if one of the faces is missing.</summary>
    private static MaterialLook? ChooseLook(MaterialLook? a, MaterialLook? b)
    {
        if (a == null || b == null) return null;
        return b.IsPlain && !a.IsPlain ? b : a;
    }

    /// <summary>Adds a face. It has a notch at each corner for which <see cref="BoxPiece.IsInnerCorner"/> is true.</summary>
    private void AddFace(AlignedBox box, in BoxPiece piece, MaterialLook look, int face)
    {
        // The corners in order around the face. Their numbers have one bit for each axis.
        var axis = face / 2;
        var (first, second) = BoxMesh.Axes(face);
        var lowest = (face & 1) << axis;
        ReadOnlySpan<int> corners = [lowest, lowest | 1 << first, lowest | 1 << first | 1 << second, lowest | 1 << second];

        // A corner usually adds one vertex to the outline. A notch adds three: its ends on both sides of the face, and its innermost point.
        Span<int> outline = stackalloc int[4 * 3];
        var count = 0;
        var fanStart = 0;
        for (var i = 0; i < 4; i++)
        {
            var corner = corners[i];
            if (!piece.IsInnerCorner(corner, axis))
            {
                outline[count++] = VertexOf(corner, axis);
                continue;
            }

            // The outline arrives at corners 1 and 3 along the first axis and leaves them along the second, and vice versa at 0 and 2.
            var (arrivalAxis, departureAxis) = i % 2 == 1 ? (first, second) : (second, first);
            var (arrival, innermost, departure) = AddNotch(box, piece, look, face, corner, arrivalAxis, departureAxis);
            outline[count++] = arrival;
            fanStart = count;
            outline[count++] = innermost;
            outline[count++] = departure;
        }

        // Adds a triangle fan. If there are notches, it starts at the innermost vertex of one of them, so that no triangle crosses a notch.
        for (var i = 1; i + 1 < count; i++)
            stage.AddTriangle(look, outline[fanStart], outline[(fanStart + i) % count], outline[(fanStart + i + 1) % count]);
    }

    /// <summary>Fills the notch in a face with two sloping triangles, which continue the bevels of the neighbours.</summary>
    /// <param name="arrivalAxis">The axis along which the outline of the face reaches the notch.</param>
    /// <returns>The three vertices of the outline at the notch.</returns>
    private (int Arrival, int Innermost, int Departure) AddNotch(
        AlignedBox box, in BoxPiece piece, MaterialLook look, int face, int corner, int arrivalAxis, int departureAxis)
    {
        // The notch is a small square at the corner of the face. Both triangles rise from a point below the corner to the inner sides of
        // the square.
        var deepest = piece.CornerMovedIn(corner, face / 2);
        var arrival = piece.CornerMovedIn(corner, arrivalAxis);
        var departure = piece.CornerMovedIn(corner, departureAxis);
        var innermost = arrival + departure - piece.Corner(corner);

        var start = vertices.Count;
        AddVertex(box, deepest, normalFace: BoxPiece.FaceAt(corner, arrivalAxis), materialFace: face);
        AddVertex(box, deepest, normalFace: BoxPiece.FaceAt(corner, departureAxis), materialFace: face);
        AddVertex(box, arrival, face);
        AddVertex(box, innermost, face);
        AddVertex(box, departure, face);
        stage.AddTriangle(look, start, start + 2, start + 3);
        stage.AddTriangle(look, start + 1, start + 3, start + 4);
        return (start + 2, start + 3, start + 4);
    }

    private void AddVertex(AlignedBox box, Vector3 position, int face) => AddVertex(box, position, face, face);

    /// <param name="normalFace">The face whose normal the vertex gets.</param>
    /// <param name="materialFace">The face whose material and texture coordinates the vertex gets.</param>
    private void AddVertex(AlignedBox box, Vector3 position, int normalFace, int materialFace)
    {
        var height = (position.Y - box.Min.Y) / MathF.Max(box.Max.Y - box.Min.Y, 0.01f);
        var sideBrightness = BottomBrightness + (1 - BottomBrightness) * height;
        var brightness = normalFace switch { TopFace => 1, BottomFace => BottomBrightness, _ => sideBrightness };
        var normal = Vector3.Zero;
        normal[normalFace / 2] = (normalFace & 1) == 1 ? 1 : -1;
        var look = box.Looks[materialFace];
        var uv = look is { IsPlain: true } ? TileUv(box, position, materialFace) : box.UvAt(materialFace, position);
        vertices.Add(stage.MakeVertex(position, normal, look, brightness, uv));
    }

    /// <summary>Returns the texture coordinates for a plain material. They place the tiles on the top face.</summary>
    private static Vector2 TileUv(AlignedBox box, Vector3 position, int face)
    {
        // No seams show in the middle of a tile.
        const float middleOfTile = 0.5f;
        if (face != TopFace) return new Vector2(middleOfTile);
        return new Vector2(box.Seams[0]?.CoordinateAt(position.X) ?? middleOfTile, box.Seams[2]?.CoordinateAt(position.Z) ?? middleOfTile);
    }
}
