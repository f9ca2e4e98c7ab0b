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

    /// <summary>A mesh of this object alone, copied on first use.</summary>
    public Mesh Mesh
    {
        get
        {
            if (ownsMesh && sharedMesh != null) return sharedMesh;
            var own = new Mesh(sharedMesh is null ? "" : sharedMesh.Name);
            if (sharedMesh is { } source)
            {
                own.Vertices = [.. source.Vertices];
                own.Normals = [.. source.Normals];
                own.Uv = [.. source.Uv];
                for (var i = 0; i < source.SubMeshCount; i++) own.SetTriangles([.. source.GetTriangles(i)], i);
                own.Bounds = source.Bounds;
            }

            sharedMesh = own;
            ownsMesh = true;
            return own;
        }
        set
        {
            sharedMesh = value;
            ownsMesh = true;
        }
    }
}
