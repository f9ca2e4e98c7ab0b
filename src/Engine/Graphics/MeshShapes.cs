using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>The simple bodies that many things are made of. The meshes are shared: never change them.</summary>
public static class MeshShapes
{
    private static readonly Lazy<Mesh> cube = new(MakeCube);
    private static readonly Lazy<Mesh> sphere = new(() => MakeSphere(24, 16));
    private static readonly Lazy<Mesh> quad = new(MakeQuad);
    private static readonly Lazy<Mesh> cylinder = new(() => MakeCylinder(32));

    /// <summary>One unit long on each side, round the origin; part 0 is the top, part 1 the other faces.</summary>
    public static Mesh Cube => cube.Value;

    /// <summary>One unit across, round the origin.</summary>
    public static Mesh Sphere => sphere.Value;

    /// <summary>One unit across and high, round the origin.</summary>
    public static Mesh Cylinder => cylinder.Value;

    /// <summary>Lies flat, one unit wide and long, its picture's upper edge towards +z.</summary>
    public static Mesh Quad => quad.Value;

    /// <summary>A cube of length 1 round the origin. Its top face is a part of its own, so that it can have another material.</summary>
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

    /// <summary>
    /// Rotates a profile about the y axis. Its points are (radius, height), from the bottom up; a point given twice makes a sharp edge.
    /// </summary>
    /// <param name="around">How many copies of the profile go around the axis.</param>
    public static Mesh Lathe(string name, Vector2[] profile, int around)
    {
        var vertices = new List<Vector3>();
        var uv = new List<Vector2>();
        var triangles = new List<int>();
        var normals = new List<Vector3>();

        // One copy more than needed: the last one lies where the first one does, but at the other edge of the texture.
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

    /// <summary>The normal at a point of the profile: at a right angle to the mean direction of the lines that meet there.</summary>
    private static Vector2 ProfileNormal(Vector2[] profile, int point)
    {
        // A point given twice has only one of the two lines; the other one has no length.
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
