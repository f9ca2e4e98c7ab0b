using Rollendra.Engine.Graphics;
using Rollendra.Game.Procedural;

namespace Rollendra.Game.Blocks;

/// <summary>What an object with all below it takes from the level's budget when it is made or copied.</summary>
/// <param name="Triangles">Without those of pieces, which draw for themselves.</param>
internal readonly record struct BlockWeight(long Objects, long Triangles, long Pieces = 0)
{
    /// <summary>What a plain block has. One with many more weighs as several.</summary>
    private const int UsualFragments = 3;

    public static BlockWeight Of(SceneObject root)
    {
        var filters = root.GetComponentsInChildren<MeshFilter>(includeInactive: true);
        var fragments = root.GetComponentsInChildren<BlockFragment>(includeInactive: true);
        var pieces = root.GetComponentsInChildren<ProceduralBase>(includeInactive: true);
        return new BlockWeight(
            Math.Max(root.GetComponentsInChildren<Transform>(includeInactive: true).Count, fragments.Count / UsualFragments)
                + OfAdded(fragments) + OfPieces(pieces),
            TrianglesOf(filters),
            pieces.Count);
    }

    /// <summary>In objects: a mover costs more to load and to run than a plain block. A block's second comes with its first.</summary>
    public static int OfAddedFragment(int index) => index == 1 ? 0 : 2;

    /// <summary>The objects that those of the fragments weigh which authors add to blocks.</summary>
    public static long OfAdded(IEnumerable<BlockFragment> fragments) => fragments
        .Where(fragment => BlockFragment.DynamicComopnents.ContainsKey(fragment.Name)).CountBy(fragment => fragment.SceneObject)
        .Sum(block => Enumerable.Range(0, block.Value).Sum(OfAddedFragment));

    /// <summary>In objects: what curves, slides and rails weigh more than plain blocks.</summary>
    public static long OfPieces(IEnumerable<ProceduralBase> pieces) => 2 * pieces.Count(piece => piece is not ProceduralBlock);

    public static long TrianglesOf(IEnumerable<MeshFilter> filters) => filters
        .Where(filter => filter.GetComponent<ProceduralBase>() is null).Sum(filter => filter.SharedMesh?.TriangleCount ?? 0L);

    public static BlockWeight Heaviest(IEnumerable<BlockWeight> all) => all.Aggregate(static (a, b) =>
        new BlockWeight(Math.Max(a.Objects, b.Objects), Math.Max(a.Triangles, b.Triangles), Math.Max(a.Pieces, b.Pieces)));

    /// <summary>A number beyond all limits stays one.</summary>
    public BlockWeight Times(double count) => new((long)(count * Objects), (long)(count * Triangles), (long)(count * Pieces));

    public bool Fits(string name) =>
        LevelBudget.Current.Allows(BudgetKind.Objects, Objects, name) && LevelBudget.Current.Allows(BudgetKind.Triangles, Triangles, name)
        && LevelBudget.Current.Allows(BudgetKind.Pieces, Pieces, name);

    public void DrawFor(EngineObject owner)
    {
        LevelBudget.Current.Draw(owner, BudgetKind.Objects, Objects);
        LevelBudget.Current.Draw(owner, BudgetKind.Triangles, Triangles);
        LevelBudget.Current.Draw(owner, BudgetKind.Pieces, Pieces);
    }

    /// <summary>All of it or nothing. It replaces the owner's share; after a refusal the owner has none.</summary>
    public bool TryDrawFor(EngineObject owner, string name)
    {
        default(BlockWeight).DrawFor(owner);
        if (!Fits(name)) return false;
        DrawFor(owner);
        return true;
    }
}
