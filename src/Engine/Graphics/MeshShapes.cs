using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>Basic shapes for many objects. The meshes are shared: never change them.</summary>
public static class MeshShapes
{
    private static readonly Lazy<Mesh> cube = new(MakeCube);
    private static readonly Lazy<Mesh> sphere = new(() => MakeSphere(24, 16));
    private static readonly Lazy<Mesh> quad = new(MakeQuad);
    private static readonly Lazy<Mesh> cylinder = new(() => MakeCylinder(32));

    /// <summary>A cube with sides of one unit, centred on the origin. Submesh 0 is the top face, submesh 1 the other faces.</summary>
    public static Mesh Cube => cube.Value;

    /// <summary>A sphere with a diameter of one unit, centred on the origin.</summary>
    public static Mesh Sphere => sphere.Value;

    /// <summary>An upright cylinder, one unit wide and high, centred on the origin.</summary>
    public static Mesh Cylinder => cylinder.Value;

    /// <summary>A horizontal square with sides of one unit. The top of its texture points towards +z.</summary>
    public static Mesh Quad => quad.Value;

    /// <summary>Creates the cube. Its top face is a separate submesh, so that it can have another material.</summary>
    private static Mesh MakeCube()
    {
        var mesh = new Mesh("Cube");
        var vertices = new List<Vector3>();
        var uv = new List<Vector2>();
        var top = new List<int>();
        var otherFaces = new List<int>();
        for (var axis = 0; axis < 3; axis++)
        {
            for (var direction = -1; direction <= 1; direction += 2)
            {
                var normal = Vector3.Zero;
                var right = Vector3.Zero;
                normal[axis] = direction;
                right[(axis + 1) % 3] = 1;
                var up = Vector3.Cross(normal, right);

                var first = vertices.Count;
                vertices.AddRange(
                    [(normal - right - up) / 2, (normal + right - up) / 2, (normal + right + up) / 2, (normal - right + up) / 2]);
                uv.AddRange([new(0, 0), new(1, 0), new(1, 1), new(0, 1)]);
                var isTop = axis == 1 && direction == 1;
                (isTop ? top : otherFaces).AddRange([first, first + 1, first + 2, first, first + 2, first + 3]);
            }
        }

        mesh.Vertices = [.. vertices];
        mesh.Uv = [.. uv];
        mesh.SetTriangles([.. top], 0);
        mesh.SetTriangles([.. otherFaces], 1);
        return Finish(mesh);
    }

    private static Mesh MakeQuad() => Finish(new Mesh("Quad")
    {
        Vertices = [new(-0.5f, 0, -0.5f), new(-0.5f, 0, 0.5f), new(0.5f, 0, 0.5f), new(0.5f, 0, -0.5f)],
        Uv = [new(0, 0), new(0, 1), new(1, 1), new(1, 0)],
        Triangles = [0, 1, 2, 0, 2, 3],
    });

    private static Mesh MakeSphere(int around, int rings)
    {
        var halfCircle = new Vector2[rings + 1];
        for (var i = 0; i <= rings; i++)
        {
            var angle = MathF.PI * i / rings;
            halfCircle[i] = new Vector2(MathF.Sin(angle) / 2, -MathF.Cos(angle) / 2);
        }

        return Lathe("Sphere", halfCircle, around);
    }

    private static Mesh MakeCylinder(int around) =>
        Lathe("Cylinder", [new(0, -0.5f), new(0.5f, -0.5f), new(0.5f, -0.5f), new(0.5f, 0.5f), new(0.5f, 0.5f), new(0, 0.5f)], around);

    /// <summary>Creates a mesh by rotating a profile about the y axis.</summary>
    /// <param name="profile">Points as (radius, height), from the bottom up. Repeating a point makes the edge there sharp.</param>
    /// <param name="around">The number of segments around the axis.</param>
    public static Mesh Lathe(string name, Vector2[] profile, int around)
    {
        var vertices = new List<Vector3>();
        var uv = new List<Vector2>();
        var triangles = new List<int>();
        var normals = new List<Vector3>();

        // The last copy of the profile has the same position as the first one, but lies at the other edge of the texture.
        for (var copy = 0; copy <= around; copy++)
        {
            var angle = MathF.Tau * copy / around;
            var (x, z) = (MathF.Cos(angle), MathF.Sin(angle));
            for (var point = 0; point < profile.Length; point++)
            {
                var (radius, height) = profile[point];
                var normal = ProfileNormal(profile, point);
                vertices.Add(new Vector3(x * radius, height, z * radius));
                normals.Add(new Vector3(x * normal.x, normal.y, z * normal.x));
                uv.Add(new Vector2(copy / (float)around, point / (profile.Length - 1f)));
            }
        }

        for (var copy = 0; copy < around; copy++)
        {
            for (var point = 0; point + 1 < profile.Length; point++)
            {
                if (profile[point] == profile[point + 1]) continue;
                var here = copy * profile.Length + point;
                var beside = here + profile.Length;
                triangles.AddRange([here, here + 1, beside, beside, here + 1, beside + 1]);
            }
        }

        return Finish(new Mesh(name) { Vertices = [.. vertices], Normals = [.. normals], Uv = [.. uv], Triangles = [.. triangles] });
    }

    /// <summary>Returns the normal at a point of the profile, perpendicular to the mean direction of the lines that meet there.</summary>
    private static Vector2 ProfileNormal(Vector2[] profile, int point)
    {
        // At a sharp edge, the point is repeated and the line between the copies is zero. So each copy gets the normal of one side.
        var lineBefore = point > 0 ? profile[point] - profile[point - 1] : Vector2.Zero;
        var lineAfter = point + 1 < profile.Length ? profile[point + 1] - profile[point] : Vector2.Zero;
        var direction = lineBefore.Normalized + lineAfter.Normalized;
        return new Vector2(direction.y, -direction.x).Normalized;
    }

    private static Mesh Finish(Mesh mesh)
    {
        if (mesh.Normals.Length == 0) mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;
    }
}
