using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Writes boxes with cut edges. A corner's number has one bit for each axis, which says whether the corner lies at the axis's upper end.
/// Faces are numbered as in <see cref="BoxMesh.FaceParts"/>.
/// </summary>
internal static class BoxWriter
{
    /// <summary>Writes a box whose edges are cut in the shader, so that the cuts stay equally wide however the box is stretched.</summary>
    public static void WriteStretchable(BoxMesh box, int partCount, List<SurfaceVertex> vertices, List<int> indices, List<(int, int)> parts)
    {
        // Each corner gets three vertices: one for each of its faces, in the order of the axes along which these faces look.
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

    /// <summary>The index of the vertex that a corner has for one of its three faces, counted from the box's first vertex.</summary>
    private static int VertexOf(int corner, int axis) => corner * 3 + axis;

    /// <summary>The face at a corner that looks along an axis, or against it.</summary>
    private static int FaceAt(int corner, int axis) => axis * 2 + BitOf(corner, axis);

    /// <summary>1 if the corner lies at the axis's upper end, otherwise 0.</summary>
    private static int BitOf(int corner, int axis) => corner >> axis & 1;

    /// <summary>One of the three vertices that lie at the same corner of the box, each with the normal of another face.</summary>
    /// <param name="faceAxis">The axis along which the vertex's face looks.</param>
    private static SurfaceVertex MakeVertex(BoxMesh box, int corner, int faceAxis)
    {
        Span<int> pull = stackalloc int[3];
        var normal = Vector3.Zero;
        var position = Vector3.Zero;
        for (var axis = 0; axis < 3; axis++)
        {
            var isUpper = BitOf(corner, axis) == 1;
            position[axis] = isUpper ? box.Max[axis] : box.Min[axis];
            if (axis == faceAxis) normal[axis] = isUpper ? 1 : -1;
            else pull[axis] = isUpper ? -1 : 1;
        }

        return new SurfaceVertex
        {
            Position = position,
            Normal = normal,
            Shadowed = SurfaceVertex.GetsShadows,
            Tint = SurfaceVertex.Untinted,
            PulledIn = SurfaceVertex.PackPull(pull[0], pull[1], pull[2]),
            Uv = UvAt(box, corner, faceAxis),
        };
    }

    private static System.Numerics.Vector2 UvAt(BoxMesh box, int corner, int faceAxis)
    {
        var face = FaceAt(corner, faceAxis);
        var (firstAxis, secondAxis) = BoxMesh.Axes(face);
        var uv = box.FaceUvs[face];
        return uv.Origin + uv.AlongFirst * BitOf(corner, firstAxis) + uv.AlongSecond * BitOf(corner, secondAxis);
    }

    private static void AddFace(int face, List<SurfaceVertex> vertices, List<int> indices, int firstVertex)
    {
        // The four corners of the face. Their numbers have one bit for each axis.
        var axis = face / 2;
        var (firstAxis, secondAxis) = BoxMesh.Axes(face);
        var lowest = (face & 1) << axis;
        var alongFirst = lowest | 1 << firstAxis;
        var alongSecond = lowest | 1 << secondAxis;
        var opposite = alongFirst | alongSecond;
        AddQuad(vertices, indices, firstVertex + VertexOf(lowest, axis), firstVertex + VertexOf(alongFirst, axis),
            firstVertex + VertexOf(opposite, axis), firstVertex + VertexOf(alongSecond, axis));
    }

    /// <summary>
    /// Adds the strips that join the faces along the twelve edges of the box, as far as they belong to this part of the mesh. A strip
    /// between two parts belongs to the one with the lower number, usually that of the top face.
    /// </summary>
    private static void AddEdges(BoxMesh box, int part, List<SurfaceVertex> vertices, List<int> indices, int firstVertex)
    {
        for (var edgeAxis = 0; edgeAxis < 3; edgeAxis++)
        {
            // Four edges run along each axis, at the ends of the other two. Each lies between two faces that look along those two.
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

    /// <summary>Adds the small triangles between three faces. Like a strip, each belongs to the mesh part with the lowest number.</summary>
    private static void AddCorners(BoxMesh box, int part, List<SurfaceVertex> vertices, List<int> indices, int firstVertex)
    {
        for (var corner = 0; corner < 8; corner++)
        {
            // A missing face has the part -1, so there is no triangle beside it.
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

    /// <summary>
    /// Orders the corners so that the triangle faces the way its normals point. Corners may lie at the same place until the shader pulls
    /// them apart, so the direction is computed from their pulled positions.
    /// </summary>
    private static void AddTriangle(List<SurfaceVertex> vertices, List<int> indices, int a, int b, int c)
    {
        var pulledA = PulledPosition(vertices[a]);
        var pulledB = PulledPosition(vertices[b]);
        var pulledC = PulledPosition(vertices[c]);
        var normal = vertices[a].Normal + vertices[b].Normal + vertices[c].Normal;
        var isInOrder = Vector3.Dot(Vector3.Cross(pulledB - pulledA, pulledC - pulledA), normal) >= 0;
        indices.Add(a);
        indices.Add(isInOrder ? b : c);
        indices.Add(isInOrder ? c : b);
    }

    /// <summary>How far doesn't matter here, since only the direction of the triangle is asked for.</summary>
    private static Vector3 PulledPosition(in SurfaceVertex vertex)
    {
        const float distance = 0.01f;
        var (x, y, z) = vertex.UnpackPull();
        return vertex.Position + new Vector3(x * distance, y * distance, z * distance);
    }
}
