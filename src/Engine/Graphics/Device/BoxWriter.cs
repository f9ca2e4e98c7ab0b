using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Writes boxes with beveled edges. Corners are numbered from 0 to 7, with one bit for each axis: 1 at its upper end, 0 at the lower. Faces
/// are numbered as in <see cref="BoxMesh.FaceParts"/>.
/// </summary>
internal static class BoxWriter
{
    /// <summary>Writes a box that gets its bevel in the vertex shader, so that the bevel keeps its width when the box is scaled.</summary>
    public static void WriteStretchable(BoxMesh box, int partCount, List<SurfaceVertex> vertices, List<int> indices, List<(int, int)> parts)
    {
        // Each corner gets one vertex for each of its three faces, in the order of their normals' axes.
        var firstVertex = vertices.Count;
        for (var corner = 0; corner < 8; corner++)
            for (var axis = 0; axis < 3; axis++) vertices.Add(MakeVertex(box, corner, axis));

        for (var part = 0; part < partCount; part++)
        {
            var start = indices.Count;
            for (var face = 0; face < 6; face++)
                if (box.FaceParts[face] == part) AddFace(face, vertices, indices, firstVertex);
            AddEdges(box, part, vertices, indices, firstVertex);
            AddCorners(box, part, vertices, indices, firstVertex);
            parts.Add((start, indices.Count - start));
        }
    }

    /// <summary>Returns the index of a corner's vertex for the face with this normal, relative to the first vertex of the box.</summary>
    private static int VertexOf(int corner, int normalAxis) => corner * 3 + normalAxis;

    /// <summary>Returns the face at a corner whose normal is parallel to an axis.</summary>
    private static int FaceAt(int corner, int normalAxis) => normalAxis * 2 + BitOf(corner, normalAxis);

    /// <summary>Returns 1 if the corner is at the upper end of the axis, otherwise 0.</summary>
    private static int BitOf(int corner, int axis) => corner >> axis & 1;

    /// <summary>Creates a corner's vertex for one of its three faces.</summary>
    /// <param name="normalAxis">The axis of the face's normal.</param>
    private static SurfaceVertex MakeVertex(BoxMesh box, int corner, int normalAxis)
    {
        // To make room for the bevel, the shader moves each face's vertices towards the middle of the face.
        Span<int> inset = stackalloc int[3];
        var normal = Vector3.Zero;
        var position = Vector3.Zero;
        for (var axis = 0; axis < 3; axis++)
        {
            var isUpper = BitOf(corner, axis) == 1;
            position[axis] = isUpper ? box.Max[axis] : box.Min[axis];
            if (axis == normalAxis) normal[axis] = isUpper ? 1 : -1;
            else inset[axis] = isUpper ? -1 : 1;
        }

        return new SurfaceVertex
        {
            Position = position,
            Normal = normal,
            Shadowed = SurfaceVertex.GetsShadows,
            Tint = SurfaceVertex.Untinted,
            Inset = SurfaceVertex.PackInset(inset[0], inset[1], inset[2]),
            Uv = UvAt(box, corner, normalAxis),
        };
    }

    private static System.Numerics.Vector2 UvAt(BoxMesh box, int corner, int normalAxis)
    {
        var face = FaceAt(corner, normalAxis);
        var (firstAxis, secondAxis) = BoxMesh.Axes(face);
        var uv = box.FaceUvs[face];
        return uv.Origin + uv.AlongFirst * BitOf(corner, firstAxis) + uv.AlongSecond * BitOf(corner, secondAxis);
    }

    private static void AddFace(int face, List<SurfaceVertex> vertices, List<int> indices, int firstVertex)
    {
        // A face's number is twice the axis of its normal, plus 1 if the face is at the axis's upper end.
        var normalAxis = face / 2;
        var upperBit = face & 1;

        // The four corners of the face, starting with the lowest. Their numbers have one bit for each axis.
        var (firstAxis, secondAxis) = BoxMesh.Axes(face);
        var lowest = upperBit << normalAxis;
        var alongFirst = lowest | 1 << firstAxis;
        var alongSecond = lowest | 1 << secondAxis;
        var opposite = alongFirst | alongSecond;
        AddQuad(vertices, indices, firstVertex + VertexOf(lowest, normalAxis), firstVertex + VertexOf(alongFirst, normalAxis),
            firstVertex + VertexOf(opposite, normalAxis), firstVertex + VertexOf(alongSecond, normalAxis));
    }

    /// <summary>
    /// Adds the bevels along the edges of the box that belong to a submesh. A bevel between two submeshes belongs to the one with the lower
    /// number, which usually has the top face.
    /// </summary>
    private static void AddEdges(BoxMesh box, int part, List<SurfaceVertex> vertices, List<int> indices, int firstVertex)
    {
        for (var edgeAxis = 0; edgeAxis < 3; edgeAxis++)
        {
            // Four edges are parallel to edgeAxis: one for each combination of lower and upper end of axisA and axisB. Each edge joins a
            // face with a normal along axisA to one with a normal along axisB.
            var (axisA, axisB) = ((edgeAxis + 1) % 3, (edgeAxis + 2) % 3);
            for (var endB = 0; endB < 2; endB++)
            {
                for (var endA = 0; endA < 2; endA++)
                {
                    // The corners between which the edge runs. Their numbers have one bit for each axis.
                    var start = endA << axisA | endB << axisB;
                    var end = start | 1 << edgeAxis;
                    var partA = box.FaceParts[FaceAt(start, axisA)];
                    var partB = box.FaceParts[FaceAt(start, axisB)];
                    var isFaceMissing = partA < 0 || partB < 0;
                    if (isFaceMissing || Math.Min(partA, partB) != part) continue;
                    AddQuad(vertices, indices, firstVertex + VertexOf(start, axisA), firstVertex + VertexOf(end, axisA),
                        firstVertex + VertexOf(end, axisB), firstVertex + VertexOf(start, axisB));
                }
            }
        }
    }

    /// <summary>
    /// Adds the small triangles that close the bevel at the corners, if they belong to a submesh. Each triangle lies between three faces,
    /// and belongs to the submesh with the lowest number among them.
    /// </summary>
    private static void AddCorners(BoxMesh box, int part, List<SurfaceVertex> vertices, List<int> indices, int firstVertex)
    {
        for (var corner = 0; corner < 8; corner++)
        {
            // If a face is missing, its part is -1, and so is the minimum. No submesh then adds this triangle.
            var lowestPart = int.MaxValue;
            for (var axis = 0; axis < 3; axis++) lowestPart = Math.Min(lowestPart, box.FaceParts[FaceAt(corner, axis)]);
            if (lowestPart != part) continue;
            AddTriangle(vertices, indices,
                firstVertex + VertexOf(corner, 0), firstVertex + VertexOf(corner, 1), firstVertex + VertexOf(corner, 2));
        }
    }

    private static void AddQuad(List<SurfaceVertex> vertices, List<int> indices, int a, int b, int c, int d)
    {
        AddTriangle(vertices, indices, a, b, c);
        AddTriangle(vertices, indices, a, c, d);
    }

    /// <summary>Adds a triangle. The order of its vertices is chosen so that it faces in the direction of their normals.</summary>
    private static void AddTriangle(List<SurfaceVertex> vertices, List<int> indices, int a, int b, int c)
    {
        // Without the bevel, vertices may have the same position, and the triangle no direction.
        var positionA = BeveledPosition(vertices[a]);
        var positionB = BeveledPosition(vertices[b]);
        var positionC = BeveledPosition(vertices[c]);
        var normal = vertices[a].Normal + vertices[b].Normal + vertices[c].Normal;
        var isInOrder = Vector3.Dot(Vector3.Cross(positionB - positionA, positionC - positionA), normal) >= 0;
        indices.Add(a);
        indices.Add(isInOrder ? b : c);
        indices.Add(isInOrder ? c : b);
    }

    /// <summary>Returns the vertex's position with a small bevel. Triangles face in the same direction for any width.</summary>
    private static Vector3 BeveledPosition(in SurfaceVertex vertex)
    {
        const float distance = 0.01f;
        var (x, y, z) = vertex.UnpackInset();
        return vertex.Position + new Vector3(x * distance, y * distance, z * distance);
    }
}
