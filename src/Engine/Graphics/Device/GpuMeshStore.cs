using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Keeps a copy of each mesh on the graphics card for as long as it is drawn. Derived classes decide on the copy's form.</summary>
internal abstract class GpuMeshStore(GL gl) : IDisposable
{
    /// <summary>After this many frames in which a mesh wasn't drawn, its copy is deleted.</summary>
    private const int MaxFramesUnused = 60;
    private readonly Dictionary<Mesh, GpuMesh> meshes = [];

    public GpuMesh Get(Mesh mesh)
    {
        if (!meshes.TryGetValue(mesh, out var stored)) meshes[mesh] = stored = new GpuMesh(gl);
        if (stored.SourceVersion != mesh.Version) Fill(stored, mesh);
        stored.LastUse = App.Clock.Frame;
        return stored;
    }

    public void FreeUnused()
    {
        if (App.Clock.Frame % MaxFramesUnused != 0) return;

        // A Dictionary, unlike a List, may lose entries while a loop runs over it.
        foreach (var (mesh, stored) in meshes)
        {
            if (App.Clock.Frame - stored.LastUse <= MaxFramesUnused) continue;
            stored.Dispose();
            meshes.Remove(mesh);
        }
    }

    public void Dispose()
    {
        foreach (var stored in meshes.Values) stored.Dispose();
    }

    /// <summary>Uploads the mesh's current version.</summary>
    protected abstract void Fill(GpuMesh stored, Mesh mesh);
}
