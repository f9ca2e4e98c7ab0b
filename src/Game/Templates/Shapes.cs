using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>Adds the visible parts of which templates are put together.</summary>
internal static class Shapes
{
    public static MeshRenderer AddShape(
        this SceneObject owner, string name, Mesh mesh, Material material, Vector3 place = default, Vector3? size = null)
    {
        var part = new SceneObject(name, owner.Transform);
        part.Transform.LocalPosition = place;
        part.Transform.LocalScale = size ?? Vector3.One;
        part.AddComponent<MeshFilter>().SharedMesh = mesh;
        var renderer = part.AddComponent<MeshRenderer>();
        renderer.SharedMaterials = [.. Enumerable.Repeat(material, mesh.SubMeshCount)];
        return renderer;
    }

    /// <param name="sides">For all faces but the top, if they differ from it.</param>
    public static MeshRenderer AddBox(
        this SceneObject owner, string name, Material material, Vector3 middle, Vector3 size, Material? sides = null)
    {
        var box = owner.AddShape(name, MeshShapes.Cube, material, middle, size);
        box.SharedMaterials = [material, sides ?? material];
        return box;
    }
}
