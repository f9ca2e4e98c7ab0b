using Rollendra.Engine.Graphics;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Models;

/// <summary>Size of a model, or limits for it.</summary>
public readonly record struct ModelSize(long Parts, long Triangles, long Pixels);

/// <summary>A loaded model. Positions are relative to the model's origin. All instances share its meshes.</summary>
public sealed record Model(IReadOnlyList<Model.Part> Parts, ModelSize Size)
{
    public sealed record Part(string Name, Mesh Mesh, Material[] Materials);

    /// <summary>Creates an object with a child for each part.</summary>
    public SceneObject Instantiate(string name, Transform? parent = null)
    {
        var root = new SceneObject(name, parent);
        foreach (var part in Parts)
        {
            var child = new SceneObject(part.Name, root.Transform);
            child.AddComponent<MeshFilter>().SharedMesh = part.Mesh;
            child.AddComponent<MeshRenderer>().SharedMaterials = part.Materials;
        }

        return root;
    }
}
