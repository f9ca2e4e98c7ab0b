using System.Numerics;
using Jitter2.Collision;
using Jitter2.DataStructures;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Finds solids by their boxes. When a solid is added, a search tree looks at all others that it overlaps, which would take minutes for a
/// heap of blocks in one place. So the number of solids in a tree is limited.
/// </summary>
internal sealed class SolidIndex
{
    /// <summary>Enough for a usual level, which then has one tree to search.</summary>
    private const int MaxInFirstTree = 2048;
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

    /// <summary>Call this after the solid's box has changed.</summary>
    public void Update(Solid solid) => solid.Tree?.Update(solid);

    /// <summary>Adds the solids whose boxes touch the given one.</summary>
    /// <param name="maxCount">The list never gets longer than this.</param>
    public void Find(in JBoundingBox box, List<Solid> found, int maxCount = int.MaxValue)
    {
        var sink = new Sink(found);
        for (var i = 0; i < trees.Count && found.Count < maxCount; i++) trees[i].Query(ref sink, box);
        if (found.Count > maxCount) found.RemoveRange(maxCount, found.Count - maxCount);
    }

    /// <summary>The first of the wanted solids on a line.</summary>
    /// <param name="distance">In lengths of <paramref name="direction"/>; becomes the distance of what is hit.</param>
    public Solid? RayCast(Vector3 from, Vector3 direction, DynamicTree.RayCastFilterPre isWanted, ref float distance, out Vector3 normal)
    {
        Solid? nearest = null;
        normal = default;
        foreach (var tree in trees)
        {
            if (!tree.RayCast(from, direction, distance, isWanted, null, out var hit, out var hitNormal, out var hitDistance)) continue;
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

        // The filter refuses all pairs, since these trees are only searched.
        trees.Add(new DynamicTree(static (_, _) => false));
        return trees[^1];
    }

    /// <summary>Takes what a search finds, without a virtual call for each.</summary>
    private readonly struct Sink(List<Solid> found) : ISink<IDynamicTreeProxy>
    {
        public void Add(in IDynamicTreeProxy proxy) => found.Add((Solid)proxy);
    }
}
