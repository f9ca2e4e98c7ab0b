using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;
using Rollendra.Game.Procedural;

namespace Rollendra.Game.Blocks;

/// <summary>How much of the level's budget an object and all below it need. They are made or copied completely or not at all.</summary>
/// <param name="Triangles">Without objects that make their own mesh: these draw on the budget themselves.</param>
/// <param name="Lights">Without light blocks, which also draw on the budget themselves.</param>
/// <param name="Points">Simulated points: <see cref="Body"/> for each body that falls or rolls.</param>
internal readonly record struct BlockWeight(long Objects, long Triangles = 0, long Pieces = 0, long Lights = 0, long Points = 0)
{
    /// <summary>How many simulated points a falling or rolling body counts as. So a level can have a few hundred at a time.</summary>
    public const int Body = 100;

    /// <summary>How many fragments a plain block has. A block with many more counts as several objects.</summary>
    private const int UsualFragments = 3;

    private (BudgetKind Kind, long Amount)[] Shares =>
    [
        (BudgetKind.Objects, Objects),
        (BudgetKind.Triangles, Triangles),
        (BudgetKind.Pieces, Pieces),
        (BudgetKind.Lights, Lights),
        (BudgetKind.SimulatedPoints, Points),
    ];

    /// <summary>The first kind of which the level has too little left; null if all fits.</summary>
    public BudgetKind? Lacking
    {
        get
        {
            foreach (var (kind, amount) in Shares)
                if (amount > LevelBudget.Current.Left(kind)) return kind;
            return null;
        }
    }

    public static BlockWeight Of(SceneObject root)
    {
        var parts = root.GetComponentsInChildren<Component>(includeInactive: true);
        var fragments = parts.OfType<BlockFragment>().ToList();
        var objects = Math.Max(parts.Count(part => part is Transform), fragments.Count / UsualFragments);
        return Of(parts, objects + OfAdded(fragments));
    }

    /// <param name="objects">How many objects the parts count as, without the extra weight of those that make their own mesh.</param>
    public static BlockWeight Of(List<Component> parts, long objects)
    {
        var pieces = parts.OfType<ProceduralBase>().ToList();
        var lamps = parts.Count(part => part is Light) - Own(BudgetKind.Lights);
        var bodies = parts.OfType<Rigidbody>().Count(FallsUncounted) - Own(BudgetKind.SimulatedPoints);
        return new BlockWeight(
            objects + 2 * pieces.Count(piece => piece is not ProceduralBlock),
            parts.OfType<MeshFilter>().Where(filter => filter.GetComponent<ProceduralBase>() is null)
                .Sum(filter => filter.SharedMesh?.TriangleCount ?? 0L),
            pieces.Count,
            Math.Max(lamps, 0),
            Body * Math.Max(bodies, 0));

        int Own(BudgetKind kind) => parts.OfType<IDrawsForItself>().Count(part => part.Drawn == kind);
    }

    /// <summary>How many objects an added fragment, such as a mover, counts as. A block's second one is free.</summary>
    public static int OfAddedFragment(int index) => index == 1 ? 0 : 2;

    /// <summary>The total of <see cref="OfAddedFragment"/> for all fragments that authors added to blocks.</summary>
    public static long OfAdded(IEnumerable<BlockFragment> fragments) => fragments
        .Where(fragment => BlockFragment.DynamicComopnents.ContainsKey(fragment.Name)).CountBy(fragment => fragment.SceneObject)
        .Sum(block => Enumerable.Range(0, block.Value).Sum(OfAddedFragment));

    public static BlockWeight Heaviest(IEnumerable<BlockWeight> all) => all.Aggregate(static (a, b) => new BlockWeight(
        Math.Max(a.Objects, b.Objects), Math.Max(a.Triangles, b.Triangles), Math.Max(a.Pieces, b.Pieces),
        Math.Max(a.Lights, b.Lights), Math.Max(a.Points, b.Points)));

    /// <summary>A product that is too large for a long becomes the largest long, which is still beyond every limit.</summary>
    public BlockWeight Times(double count) => new(
        (long)(count * Objects), (long)(count * Triangles), (long)(count * Pieces), (long)(count * Lights), (long)(count * Points));

    public bool Fits(string name) => Array.TrueForAll(Shares, share => LevelBudget.Current.Allows(share.Kind, share.Amount, name));

    public void DrawFor(EngineObject owner)
    {
        foreach (var (kind, amount) in Shares) LevelBudget.Current.Draw(owner, kind, amount);
    }

    /// <summary>Replaces the owner's share of the budget by this weight. If it doesn't fit, the owner is left without a share.</summary>
    public bool TryDrawFor(EngineObject owner, string name)
    {
        default(BlockWeight).DrawFor(owner);
        if (!Fits(name)) return false;
        DrawFor(owner);
        return true;
    }

    /// <summary>Whether the body is a marble, a boulder or the like. Loose blocks draw on the budget themselves.</summary>
    private static bool FallsUncounted(Rigidbody body) =>
        body.GetComponent<GameEntity>() is not null || (!body.IsKinematic && body.GetComponent<RidigbodyBlock>() is null);
}
