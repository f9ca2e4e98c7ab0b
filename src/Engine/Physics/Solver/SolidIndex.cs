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
    private const int MostInFirstTree = 2048;
    private const int MostInLaterTree = 256;

    private readonly List<DynamicTree> trees = [];

    public void Add(Solid solid)
    {
        solid.Tree = TreeWithRoom();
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
    /// <param name="most">The list never gets longer than this.</param>
    public void Find(in JBoundingBox box, List<Solid> found, int most = int.MaxValue)
    {
        var sink = new Sink(found);
        for (var i = 0; i < trees.Count && found.Count < most; i++) trees[i].Query(ref sink, box);
        if (found.Count > most) found.RemoveRange(most, found.Count - most);
    }

    /// <summary>The first of the wanted solids on a line.</summary>
    /// <param name="reach">In lengths of <paramref name="way"/>; becomes the distance of what is hit.</param>
    public Solid? Ray(Vector3 from, Vector3 way, DynamicTree.RayCastFilterPre isWanted, ref float reach, out Vector3 normal)
    {
        Solid? first = null;
        normal = default;
        foreach (var tree in trees)
        {
            if (!tree.RayCast(from, way, reach, isWanted, null, out var hit, out var side, out var distance)) continue;
            first = (Solid)hit!;
            normal = side;
            reach = distance;
        }

        return first;
    }

    private DynamicTree TreeWithRoom()
    {
        for (var i = 0; i < trees.Count; i++)
            if (trees[i].Proxies.Count < (i == 0 ? MostInFirstTree : MostInLaterTree)) return trees[i];
        trees.Add(new DynamicTree(static (_, _) => false));
        return trees[^1];
    }

    /// <summary>Takes what a search finds, without a virtual call for each.</summary>
    private readonly struct Sink(List<Solid> found) : ISink<IDynamicTreeProxy>
    {
        public void Add(in IDynamicTreeProxy proxy) => found.Add((Solid)proxy);
    }
}
