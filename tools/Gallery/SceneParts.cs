/*
 * Creates the scene objects that the galleries are made of, each ready to draw when its method
 * returns. Box builds on Show, while Marble and Camera make objects with components of their own.
 */
using Rollendra.Engine.Graphics;

namespace Rollendra.Tools.Galleries;

/// <summary>Short ways to put things into the scenes that show what the renderer can do.</summary>
internal static class SceneParts
{
    /// <summary>
    /// Materials are matched to submeshes by position, so their order must follow the mesh's part
    /// numbers.
    /// </summary>
    public static MeshRenderer Show(Mesh mesh, Vector3 position, params Material[] materials)
    {
        var item = new SceneObject(mesh.Name);
        item.AddComponent<MeshFilter>().SharedMesh = mesh;
        var renderer = item.AddComponent<MeshRenderer>();
        renderer.SharedMaterials = materials;
        item.Transform.Position = position;
        return renderer;
    }

    /// <summary>A box from one corner to the opposite one.</summary>
    public static MeshRenderer Box(Vector3 a, Vector3 b, Material material)
    {
        var shown = Show(MeshShapes.Cube, (a + b) / 2, material, material);
        // Max minus Min keeps the size positive whichever opposite corners are given: (-3, 10, -3)
        // and (3, 11.5, 3) give a size of (6, 1.5, 6) around (0, 10.75, 0).
        shown.Transform.LocalScale = Vector3.Max(a, b) - Vector3.Min(a, b);
        return shown;
    }

    public static MarbleRenderer Marble(Vector3 position, MarbleLook look, Color color, float radius = 0.41f)
    {
        var marble = new SceneObject("Marble").AddComponent<MarbleRenderer>();
        marble.Look = look;
        marble.Color = color;
        marble.Transform.Position = position;
        marble.Transform.LocalScale = Vector3.One * radius;
        return marble;
    }

    public static Camera Camera(Vector3 eye, Vector3 target, float fieldOfView = 35)
    {
        var camera = new SceneObject("Camera") { Tag = Tags.MainCamera }.AddComponent<Camera>();
        camera.FieldOfView = fieldOfView;
        // Clears the single bit of the SkinRender layer, so the camera draws every layer but that
        // one.
        camera.CullingMask = ~(1u << Layers.SkinRender);
        camera.Transform.Position = eye;
        camera.Transform.LookAt(target);
        return camera;
    }

    public static Material Colored(uint color, string name = "") => new(name: name) { Color = Color.Rgb(color) };
}
