using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Caches meshes on the graphics card. Derived classes define how a mesh is converted.</summary>
internal abstract class GpuMeshStore(GL gl) : IDisposable
{
    /// <summary>A mesh is removed from the cache after this many frames without a use.</summary>
    private const int MaxFramesUnused = 60;
    private readonly Dictionary<Mesh, GpuMesh> meshes = [];

    public GpuMesh Get(Mesh mesh)
    {
        if (!meshes.TryGetValue(mesh, out var stored)) meshes[mesh] = stored = new GpuMesh(gl);
        if (stored.SourceVersion != mesh.Version) Fill(stored, mesh);
        stored.LastUse = App.Clock.Frame;
        return stored;
    }

    /// <summary>Removes unused meshes. Call this in every frame: it checks only once in <see cref="MaxFramesUnused"/> frames.</summary>
    public void FreeUnused()
    {
        if (App.Clock.Frame % MaxFramesUnused != 0) return;

        // Unlike a List, a Dictionary allows removing entries during enumeration.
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

    /// <summary>Converts and uploads the current version of a mesh.</summary>
    protected abstract void Fill(GpuMesh stored, Mesh mesh);
}
