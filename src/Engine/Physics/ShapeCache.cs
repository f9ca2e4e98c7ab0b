using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Physics;

/// <summary>How a collider uses a mesh.</summary>
internal enum MeshUse
{
    /// <summary>The triangles of the mesh. For static and kinematic colliders.</summary>
    Triangles,

    /// <summary>The triangles of the mesh's convex hull. For static and kinematic colliders that are marked as convex.</summary>
    HullTriangles,

    /// <summary>The convex hull as a single shape. For triggers and dynamic bodies.</summary>
    Hull,
}

/// <summary>
/// Caches collision shapes for meshes. Colliders with the same mesh and scale share a shape. The cache keeps no mesh in memory.
/// </summary>
internal static class ShapeCache
{
    private const int MaxShapesPerMesh = 32;
    private static readonly ConditionalWeakTable<Mesh, CachedShapes> cache = [];

    /// <summary>A box as a mesh, for boxes that are skewed.</summary>
    private static readonly Vector3[] boxCorners =
        [new(-1, -1, -1), new(1, -1, -1), new(-1, 1, -1), new(1, 1, -1), new(-1, -1, 1), new(1, -1, 1), new(-1, 1, 1), new(1, 1, 1)];
    private static readonly int[] boxTriangles =
        [0, 2, 3, 0, 3, 1, 5, 7, 6, 5, 6, 4, 4, 6, 2, 4, 2, 0, 1, 3, 7, 1, 7, 5, 2, 6, 7, 2, 7, 3, 4, 0, 1, 4, 1, 5];

    private sealed class CachedShapes
    {
        public int Version = -1;
        public Bounds Bounds;
        public readonly List<(Stretch Stretch, MeshUse Use, CollisionShape? Shape)> Shapes = [];
    }

    /// <summary>Returns the cached shape of a stretched mesh, or creates it.</summary>
    /// <param name="previous">
    /// The collider's previous shape. It is removed from the cache, so that a growing collider doesn't leave a shape for each size.
    /// </param>
    public static CollisionShape? Of(Mesh mesh, in Stretch stretch, MeshUse use, CollisionShape? previous)
    {
        var shapes = GetUpToDate(mesh).Shapes;
        foreach (var (knownStretch, knownUse, shape) in shapes)
            if (knownUse == use && knownStretch.IsNear(stretch)) return shape;

        for (var i = shapes.Count - 1; i >= 0; i--)
            if (previous is not null && shapes[i].Shape == previous) shapes.RemoveAt(i);

        var newShape = MakeShape(mesh, stretch, use);
        if (shapes.Count == MaxShapesPerMesh) shapes.RemoveAt(0);
        shapes.Add((stretch, use, newShape));
        return newShape;
    }

    public static Bounds BoundsOf(Mesh mesh) => GetUpToDate(mesh).Bounds;

    /// <summary>Returns the cache entry of a mesh. If the mesh has changed, clears the entry first.</summary>
    private static CachedShapes GetUpToDate(Mesh mesh)
    {
        var entry = cache.GetOrCreateValue(mesh);
        if (entry.Version == mesh.Version) return entry;

        entry.Version = mesh.Version;
        entry.Shapes.Clear();
        entry.Bounds = Bounds.Around(mesh.Vertices);
        return entry;
    }

    private static CollisionShape? MakeShape(Mesh mesh, in Stretch stretch, MeshUse use)
    {
        var vertices = new Vector3[mesh.Vertices.Length];
        for (var i = 0; i < vertices.Length; i++) vertices[i] = stretch.Apply(mesh.Vertices[i]);
        return MakeShape(vertices, mesh.Triangles, stretch.IsMirrored, use);
    }

    public static CollisionShape? OfBox(Maths.Vector3 size, Stretch stretch, bool mustBeConvex)
    {
        Vector3 halfSize = size * 0.5f;
        var vertices = Array.ConvertAll(boxCorners, corner => stretch.Apply(corner * halfSize));
        return MakeShape(vertices, boxTriangles, stretch.IsMirrored, mustBeConvex ? MeshUse.Hull : MeshUse.Triangles);
    }

    private static CollisionShape? MakeShape(Vector3[] vertices, int[] triangles, bool isMirrored, MeshUse use)
    {
        if (use == MeshUse.Triangles) return MakeMeshShape(vertices, triangles, isMirrored);

        var finite = Array.FindAll(vertices, vertex => float.IsFinite(vertex.X + vertex.Y + vertex.Z));
        if (use == MeshUse.Hull) return finite.Length == 0 ? null : HullShape.Around(finite);
        return MeshShape.Of(Hull.FindTriangles(finite));
    }

    private static MeshShape? MakeMeshShape(Vector3[] vertices, int[] triangles, bool isMirrored)
    {
        var corners = new List<Vector3>(triangles.Length);
        AddCorners(vertices, triangles, isMirrored, corners);
        return MeshShape.Of(CollectionsMarshal.AsSpan(corners));
    }

    /// <summary>
    /// Adds three corners for each triangle. Skips triangles with invalid indices. Swaps two corners of mirrored triangles, which would
    /// otherwise face inwards.
    /// </summary>
    public static void AddCorners(ReadOnlySpan<Vector3> vertices, int[] triangles, bool isMirrored, List<Vector3> corners)
    {
        for (var i = 0; i + 2 < triangles.Length; i += 3)
        {
            var a = triangles[i];
            var b = triangles[i + 1];
            var c = triangles[i + 2];

            // The cast to uint turns negative indices into large ones.
            if ((uint)a >= vertices.Length || (uint)b >= vertices.Length || (uint)c >= vertices.Length) continue;
            corners.Add(vertices[a]);
            corners.Add(vertices[isMirrored ? c : b]);
            corners.Add(vertices[isMirrored ? b : c]);
        }
    }
}
