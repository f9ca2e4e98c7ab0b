using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>
/// Caches the meshes of pieces by their fingerprints. Uses weak references, because a drag in the editor leaves hundreds of unused meshes
/// behind.
/// </summary>
internal static class MeshCache
{
    private const int MinCleanupSize = 256;

    private static readonly Dictionary<byte[], WeakReference<Mesh>> meshes = new(Fingerprint.Comparer);

    /// <summary>When the cache has this many entries, the entries of garbage-collected meshes are removed.</summary>
    private static int cleanupSize = MinCleanupSize;

    public static Mesh? Find(byte[] key) =>
        meshes.TryGetValue(key, out var reference) && reference.TryGetTarget(out var mesh) ? mesh : null;

    public static Mesh Add(byte[] key, Mesh mesh)
    {
        if (meshes.Count >= cleanupSize) RemoveUnused();
        meshes[key] = new WeakReference<Mesh>(mesh);
        return mesh;
    }

    private static void RemoveUnused()
    {
        foreach (var (key, reference) in meshes)
            if (!reference.TryGetTarget(out _)) meshes.Remove(key);
        cleanupSize = Math.Max(MinCleanupSize, meshes.Count * 2);
    }
}
