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

    private static Mesh MakeCube()
    {
        var mesh = new Mesh("Cube");
        var vertices = new List<Vector3>();
        var uv = new List<Vector2>();
        List<int> top = [], sides = [];
        for (var face = 0; face < 6; face++)
        {
            var (axis, side) = (face / 2, face % 2 * 2 - 1);
            Vector3 normal = default, right = default;
            normal[axis] = side;
            right[(axis + 1) % 3] = 1;
            var up = Vector3.Cross(normal, right);
            var first = vertices.Count;
            vertices.AddRange([(normal - right - up) / 2, (normal + right - up) / 2, (normal + right + up) / 2, (normal - right + up) / 2]);
            uv.AddRange([new(0, 0), new(1, 0), new(1, 1), new(0, 1)]);
            (face == 3 ? top : sides).AddRange([first, first + 1, first + 2, first, first + 2, first + 3]);
        }

        mesh.Vertices = [.. vertices];
        mesh.Uv = [.. uv];
        mesh.SetTriangles([.. top], 0);
        mesh.SetTriangles([.. sides], 1);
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
        var profile = Enumerable.Range(0, rings + 1).Select(i =>
        {
            var angle = MathF.PI * i / rings;
            return new Vector2(MathF.Sin(angle) / 2, -MathF.Cos(angle) / 2);
        });
        return Lathe("Sphere", [.. profile], around);
    }

    private static Mesh MakeCylinder(int around) =>
        Lathe("Cylinder", [new(0, -0.5f), new(0.5f, -0.5f), new(0.5f, -0.5f), new(0.5f, 0.5f), new(0.5f, 0.5f), new(0, 0.5f)], around);

    /// <summary>
    /// Rotates a profile about the y axis. Its points are (radius, height), from the bottom up; a point given twice makes a sharp edge.
    /// </summary>
    public static Mesh Lathe(string name, Vector2[] profile, int around)
    {
        var vertices = new List<Vector3>();
        var uv = new List<Vector2>();
        var triangles = new List<int>();
        var normals = new List<Vector3>();
        for (var i = 0; i <= around; i++)
        {
            var angle = MathF.Tau * i / around;
            var (x, z) = (MathF.Cos(angle), MathF.Sin(angle));
            for (var k = 0; k < profile.Length; k++)
            {
                var normal = ProfileNormal(profile, k);
                vertices.Add(new Vector3(x * profile[k].x, profile[k].y, z * profile[k].x));
                normals.Add(new Vector3(x * normal.x, normal.y, z * normal.x));
                uv.Add(new Vector2(i / (float)around, k / (profile.Length - 1f)));
            }
        }

        for (var i = 0; i < around; i++)
            for (var k = 0; k + 1 < profile.Length; k++)
            {
                if (profile[k] == profile[k + 1]) continue;
                var (a, b) = (i * profile.Length + k, (i + 1) * profile.Length + k);
                triangles.AddRange([a, a + 1, b, b, a + 1, b + 1]);
            }

        return Finish(new Mesh(name) { Vertices = [.. vertices], Normals = [.. normals], Uv = [.. uv], Triangles = [.. triangles] });
    }

    private static Vector2 ProfileNormal(Vector2[] profile, int at)
    {
        var before = at > 0 && profile[at - 1] != profile[at] ? profile[at] - profile[at - 1] : Vector2.Zero;
        var after = at + 1 < profile.Length && profile[at + 1] != profile[at] ? profile[at + 1] - profile[at] : Vector2.Zero;
        var way = before.Normalized + after.Normalized;
        return new Vector2(way.y, -way.x).Normalized;
    }

    private static Mesh Finish(Mesh mesh)
    {
        if (mesh.Normals.Length == 0) mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;
    }
}
