using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Writes boxes with cut edges.</summary>
internal static class BoxWriter
{
    /// <summary>Writes a box whose edges are cut in the shader, so that the cuts stay equally wide however the box is stretched.</summary>
    public static void WriteStretchable(BoxMesh box, int partCount, List<SurfaceVertex> vertices, List<int> indices, List<(int, int)> parts)
    {
        var first = vertices.Count;
        for (var corner = 0; corner < 8; corner++)
            for (var axis = 0; axis < 3; axis++) vertices.Add(Corner(box, corner, axis));

        for (var part = 0; part < partCount; part++)
        {
            var start = indices.Count;
            for (var face = 0; face < 6; face++)
                if (box.FaceParts[face] == part) AddFace(face, vertices, indices, first);
            AddEdges(box, part, vertices, indices, first);
            AddCorners(box, part, vertices, indices, first);
            parts.Add((start, indices.Count - start));
        }
    }

    private static SurfaceVertex Corner(BoxMesh box, int corner, int axis)
    {
        Span<int> pull = stackalloc int[3];
        var normal = Vector3.Zero;
        var position = Vector3.Zero;
        for (var k = 0; k < 3; k++)
        {
            var high = (corner >> k & 1) == 1;
            position[k] = high ? box.Max[k] : box.Min[k];
            if (k == axis) normal[k] = high ? 1 : -1;
            else pull[k] = high ? 2 : 1;
        }

        return new SurfaceVertex
        {
            Position = position,
            Normal = normal,
            Shadowed = 127,
            Tint = 128,
            PulledIn = SurfaceVertex.Pull(pull[0], pull[1], pull[2]),
            Uv = UvAt(box, corner, axis),
        };
    }

    public static System.Numerics.Vector2 UvAt(BoxMesh box, int corner, int axis)
    {
        var face = axis * 2 + (corner >> axis & 1);
        var (i, j) = BoxMesh.Axes(face);
        var uv = box.FaceUvs[face];
        return uv.Origin + uv.AlongFirst * (corner >> i & 1) + uv.AlongSecond * (corner >> j & 1);
    }

    private static void AddFace(int face, List<SurfaceVertex> vertices, List<int> indices, int first)
    {
        var (i, j) = BoxMesh.Axes(face);
        var corner = (face & 1) << face / 2;
        AddQuad(vertices, indices, At(corner), At(corner | 1 << i), At(corner | 1 << i | 1 << j), At(corner | 1 << j));

        int At(int place) => first + place * 3 + face / 2;
    }

    /// <summary>The strip between two faces belongs to the mesh part with the lower number, usually that of the top face.</summary>
    private static void AddEdges(BoxMesh box, int part, List<SurfaceVertex> vertices, List<int> indices, int first)
    {
        for (var along = 0; along < 3; along++)
        {
            var (k, j) = ((along + 1) % 3, (along + 2) % 3);
            for (var side = 0; side < 4; side++)
            {
                var f = box.FaceParts[k * 2 + (side & 1)];
                var g = box.FaceParts[j * 2 + (side >> 1)];
                if (f < 0 || g < 0 || Math.Min(f, g) != part) continue;
                var corner = (side & 1) << k | side >> 1 << j;
                var end = corner | 1 << along;
                AddQuad(vertices, indices, first + corner * 3 + k, first + end * 3 + k, first + end * 3 + j, first + corner * 3 + j);
            }
        }
    }

    private static void AddCorners(BoxMesh box, int part, List<SurfaceVertex> vertices, List<int> indices, int first)
    {
        for (var corner = 0; corner < 8; corner++)
        {
            var lowest = int.MaxValue;
            for (var axis = 0; axis < 3; axis++) lowest = Math.Min(lowest, box.FaceParts[axis * 2 + (corner >> axis & 1)]);
            if (lowest == part) AddTriangle(vertices, indices, first + corner * 3, first + corner * 3 + 1, first + corner * 3 + 2);
        }
    }

    public static void AddQuad(List<SurfaceVertex> vertices, List<int> indices, int a, int b, int c, int d)
    {
        AddTriangle(vertices, indices, a, b, c);
        AddTriangle(vertices, indices, a, c, d);
    }

    /// <summary>
    /// Orders the corners so that the triangle faces the way its normals point. Corners may lie at the same place until the shader pulls
    /// them apart, so the direction is computed from their pulled positions.
    /// </summary>
    public static void AddTriangle(List<SurfaceVertex> vertices, List<int> indices, int a, int b, int c)
    {
        var va = Pulled(vertices[a]);
        var vb = Pulled(vertices[b]);
        var vc = Pulled(vertices[c]);
        var normal = vertices[a].Normal + vertices[b].Normal + vertices[c].Normal;
        var faces = Vector3.Dot(Vector3.Cross(vb - va, vc - va), normal) >= 0;
        indices.Add(a);
        indices.Add(faces ? b : c);
        indices.Add(faces ? c : b);
    }

    private static Vector3 Pulled(in SurfaceVertex vertex)
    {
        int pull = vertex.PulledIn;
        return vertex.Position + new Vector3(Way(pull), Way(pull >> 2), Way(pull >> 4));

        static float Way(int bits) => (bits & 3) switch { 1 => 0.01f, 2 => -0.01f, _ => 0 };
    }
}
