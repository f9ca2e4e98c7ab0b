using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>
/// The meshes of pieces by their fingerprints. They are held weakly, because a drag in the editor leaves hundreds of unused ones behind.
/// </summary>
internal static class MeshCache
{
    private const int LeastRoom = 256;

    private static readonly Dictionary<byte[], WeakReference<Mesh>> meshes = new(Fingerprint.Comparer);
    private static int room = LeastRoom;

    public static Mesh? Find(byte[] key) => meshes.TryGetValue(key, out var held) && held.TryGetTarget(out var mesh) ? mesh : null;

    public static Mesh Add(byte[] key, Mesh mesh)
    {
        if (meshes.Count >= room) ForgetUnused();
        meshes[key] = new WeakReference<Mesh>(mesh);
        return mesh;
    }

    private static void ForgetUnused()
    {
        foreach (var (key, held) in meshes)
            if (!held.TryGetTarget(out _)) meshes.Remove(key);
        room = Math.Max(LeastRoom, meshes.Count * 2);
    }
}
