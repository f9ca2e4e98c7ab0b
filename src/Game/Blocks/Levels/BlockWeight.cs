using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;
using Rollendra.Game.Procedural;

namespace Rollendra.Game.Blocks;

/// <summary>What an object with all below it takes from the level's budget when it is made or copied: all of it or nothing.</summary>
/// <param name="Triangles">Without those of pieces, which draw for themselves.</param>
/// <param name="Lights">Without lamps, which do so too.</param>
/// <param name="Points">The simulated ones that its falling and rolling bodies count for.</param>
internal readonly record struct BlockWeight(long Objects, long Triangles = 0, long Pieces = 0, long Lights = 0, long Points = 0)
{
    /// <summary>In simulated points, so that a level has at most some hundred bodies that fall or roll at a time.</summary>
    public const int Body = 100;

    /// <summary>What a plain block has. One with many more weighs as several.</summary>
    private const int UsualFragments = 3;

    private (BudgetKind Kind, long Amount)[] Shares =>
    [
        (BudgetKind.Objects, Objects),
        (BudgetKind.Triangles, Triangles),
        (BudgetKind.Pieces, Pieces),
        (BudgetKind.Lights, Lights),
        (BudgetKind.SimulatedPoints, Points),
    ];

    /// <summary>Of what the level has too little left.</summary>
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

    /// <param name="objects">As which the parts count, but for what pieces weigh more.</param>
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

    /// <summary>In objects: a mover costs more to load and to run than a plain block. A block's second comes with its first.</summary>
    public static int OfAddedFragment(int index) => index == 1 ? 0 : 2;

    /// <summary>The objects that those of the fragments weigh which authors add to blocks.</summary>
    public static long OfAdded(IEnumerable<BlockFragment> fragments) => fragments
        .Where(fragment => BlockFragment.DynamicComopnents.ContainsKey(fragment.Name)).CountBy(fragment => fragment.SceneObject)
        .Sum(block => Enumerable.Range(0, block.Value).Sum(OfAddedFragment));

    public static BlockWeight Heaviest(IEnumerable<BlockWeight> all) => all.Aggregate(static (a, b) => new BlockWeight(
        Math.Max(a.Objects, b.Objects), Math.Max(a.Triangles, b.Triangles), Math.Max(a.Pieces, b.Pieces),
        Math.Max(a.Lights, b.Lights), Math.Max(a.Points, b.Points)));

    /// <summary>A number beyond all limits stays one.</summary>
    public BlockWeight Times(double count) => new(
        (long)(count * Objects), (long)(count * Triangles), (long)(count * Pieces), (long)(count * Lights), (long)(count * Points));

    public bool Fits(string name) => Array.TrueForAll(Shares, share => LevelBudget.Current.Allows(share.Kind, share.Amount, name));

    public void DrawFor(EngineObject owner)
    {
        foreach (var (kind, amount) in Shares) LevelBudget.Current.Draw(owner, kind, amount);
    }

    /// <summary>It replaces the owner's share; after a refusal the owner has none.</summary>
    public bool TryDrawFor(EngineObject owner, string name)
    {
        default(BlockWeight).DrawFor(owner);
        if (!Fits(name)) return false;
        DrawFor(owner);
        return true;
    }

    /// <summary>Marbles, boulders and the like. A loose block draws on the budget itself.</summary>
    private static bool FallsUncounted(Rigidbody body) =>
        body.GetComponent<GameEntity>() is not null || (!body.IsKinematic && body.GetComponent<RidigbodyBlock>() is null);
}
