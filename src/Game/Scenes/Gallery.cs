using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Game.Scenes;

/// <summary>Shows everything that the renderer can do, for the eye.</summary>
public static class Gallery
{
    public static void Register() => Engine.Scene.Scenes.Register("Gallery", Build);

    private static void Build()
    {
        Light.MakeSun();
        var camera = new SceneObject("Camera") { Tag = Tags.MainCamera }.AddComponent<Camera>();
        camera.FieldOfView = 35;
        camera.Transform.Position = new Vector3(9, 14, -9);
        camera.Transform.LookAt(Vector3.Zero);

        var floor = new Material(name: "Floor") { Color = Color.Rgb(0xC8DDF0) };
        var medium = new Material(name: "Medium") { Color = Color.Rgb(0x2F639E) };
        for (var i = -3; i < 4; i++)
            Box(new Vector3(i * 2, i % 2, 0), new Vector3(1.5f, 1, 4), floor, medium);
    }

    private static void Box(Vector3 position, Vector3 size, params Material[] materials)
    {
        var box = new SceneObject("Box");
        box.AddComponent<MeshFilter>().SharedMesh = cube;
        box.AddComponent<MeshRenderer>().SharedMaterials = materials;
        box.Transform.Position = position;
        box.Transform.LocalScale = size;
    }

    private static readonly Mesh cube = MakeCube();

    private static Mesh MakeCube()
    {
        var mesh = new Mesh("Cube");
        var vertices = new List<Vector3>();
        var triangles = new List<int>[] { [], [] };
        for (var axis = 0; axis < 3; axis++)
            for (var side = -1; side <= 1; side += 2)
            {
                var normal = Vector3.Zero;
                normal[axis] = side;
                var right = Vector3.Zero;
                right[(axis + 1) % 3] = 1;
                var up = Vector3.Cross(normal, right);
                var first = vertices.Count;
                vertices.AddRange([(normal - right - up) / 2, (normal + right - up) / 2, (normal + right + up) / 2, (normal - right + up) / 2]);
                var part = triangles[axis == 1 && side == 1 ? 0 : 1];
                part.AddRange([first, first + 1, first + 2, first, first + 2, first + 3]);
            }

        mesh.Vertices = [.. vertices];
        mesh.SetTriangles([.. triangles[0]], 0);
        mesh.SetTriangles([.. triangles[1]], 1);
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;
    }
}
