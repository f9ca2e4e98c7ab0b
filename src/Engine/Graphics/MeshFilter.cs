using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Holds the mesh that the renderer on the same object draws.</summary>
public sealed class MeshFilter : Component
{
    [Stored] private Mesh? sharedMesh;
    private bool ownsMesh;

    public Mesh? SharedMesh
    {
        get => sharedMesh;
        set
        {
            sharedMesh = value;
            ownsMesh = false;
        }
    }

    /// <summary>The object's own mesh. On first access, a shared mesh is replaced by a copy.</summary>
    public Mesh Mesh
    {
        get
        {
            if (ownsMesh && sharedMesh != null) return sharedMesh;
            var copy = new Mesh(sharedMesh is null ? "" : sharedMesh.Name);
            if (sharedMesh is { } source)
            {
                copy.Vertices = [.. source.Vertices];
                copy.Normals = [.. source.Normals];
                copy.Uv = [.. source.Uv];
                for (var i = 0; i < source.SubMeshCount; i++) copy.SetTriangles([.. source.GetTriangles(i)], i);
                copy.Bounds = source.Bounds;
            }

            sharedMesh = copy;
            ownsMesh = true;
            return copy;
        }
        set
        {
            sharedMesh = value;
            ownsMesh = true;
        }
    }
}
