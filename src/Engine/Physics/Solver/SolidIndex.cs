using System.Numerics;
using Jitter2.Collision;
using Jitter2.DataStructures;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Finds solids by their bounding boxes. Adding a solid to a tree takes time for every overlapping solid in that tree, which would be
/// minutes for thousands of blocks in one place. So the size of each tree is limited.
/// </summary>
internal sealed class SolidIndex
{
    /// <summary>Large enough for usual levels, so that searches only have to look at one tree.</summary>
    private const int MaxInFirstTree = 2048;

    /// <summary>Limit for the trees of very large levels. Smaller trees keep the cost of adding low.</summary>
    private const int MaxInLaterTree = 256;

    private readonly List<DynamicTree> trees = [];

    public void Add(Solid solid)
    {
        solid.Tree = GetTreeWithRoom();
        solid.Tree.AddProxy(solid, active: false);
    }

    public void Remove(Solid solid)
    {
        solid.Tree!.RemoveProxy(solid);
        if (solid.Tree.Proxies.Count == 0 && solid.Tree != trees[0]) trees.Remove(solid.Tree);
        solid.Tree = null;
    }

    /// <summary>Has to be called after the solid's box has changed.</summary>
    public void Update(Solid solid) => solid.Tree?.Update(solid);

    /// <summary>Adds the solids whose boxes overlap the given one.</summary>
    /// <param name="maxCount">Maximum length of the list.</param>
    public void Find(in JBoundingBox box, List<Solid> found, int maxCount = int.MaxValue)
    {
        var sink = new Sink(found);
        for (var i = 0; i < trees.Count && found.Count < maxCount; i++) trees[i].Query(ref sink, box);
        if (found.Count > maxCount) found.RemoveRange(maxCount, found.Count - maxCount);
    }

    /// <summary>Returns the first solid that the ray hits and that passes the filter.</summary>
    /// <param name="distance">
    /// Maximum distance, as a multiple of the length of <paramref name="direction"/>. Set to the distance of the hit.
    /// </param>
    public Solid? RayCast(Vector3 from, Vector3 direction, DynamicTree.RayCastFilterPre filter, ref float distance, out Vector3 normal)
    {
        Solid? nearest = null;
        normal = default;
        foreach (var tree in trees)
        {
            if (!tree.RayCast(from, direction, distance, filter, null, out var hit, out var hitNormal, out var hitDistance)) continue;
            nearest = (Solid)hit!;
            normal = hitNormal;
            distance = hitDistance;
        }

        return nearest;
    }

    private DynamicTree GetTreeWithRoom()
    {
        for (var i = 0; i < trees.Count; i++)
        {
            var maxInTree = i == 0 ? MaxInFirstTree : MaxInLaterTree;
            if (trees[i].Proxies.Count < maxInTree) return trees[i];
        }

        // The trees are only used for queries, so the filter rejects all overlapping pairs.
        trees.Add(new DynamicTree(static (_, _) => false));
        return trees[^1];
    }

    /// <summary>Adds query results to a list. As a struct, it avoids a virtual call for each result.</summary>
    private readonly struct Sink(List<Solid> found) : ISink<IDynamicTreeProxy>
    {
        public void Add(in IDynamicTreeProxy proxy) => found.Add((Solid)proxy);
    }
}
