using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;
using Rollendra.Game.Procedural;

namespace Rollendra.Game.Blocks;

/// <summary>How much of the level's budget an object and everything below it need. They are created together or not at all.</summary>
/// <param name="Triangles">Without objects that generate their mesh, since these reserve their triangles themselves.</param>
/// <param name="Lights">Without light blocks, since these also reserve their light themselves.</param>
/// <param name="SimulatedPoints">The load on the physics simulation: <see cref="PointsPerBody"/> for each body that falls or rolls.</param>
internal readonly record struct BlockWeight(long Objects, long Triangles = 0, long Pieces = 0, long Lights = 0, long SimulatedPoints = 0)
{
    /// <summary>The cost of a falling or rolling body in simulated points. A level can have a few hundred such bodies.</summary>
    public const int PointsPerBody = 100;

    /// <summary>The number of fragments in a plain block. A block with many more counts as several objects.</summary>
    private const int FragmentsPerObject = 3;

    /// <summary>Added to the object count for each curve, slide or rail, since these are more expensive than plain blocks.</summary>
    private const int ExtraObjectsOfPiece = 2;

    private const int ObjectsPerAddedFragment = 2;

    private (BudgetKind Kind, long Amount)[] Shares =>
    [
        (BudgetKind.Objects, Objects),
        (BudgetKind.Triangles, Triangles),
        (BudgetKind.Pieces, Pieces),
        (BudgetKind.Lights, Lights),
        (BudgetKind.SimulatedPoints, SimulatedPoints),
    ];

    /// <summary>The first kind of which the budget has too little left; null if everything fits.</summary>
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
        var objects = Math.Max(parts.Count(part => part is Transform), fragments.Count / FragmentsPerObject);
        return Of(parts, objects + ObjectsOfAddedFragments(fragments));
    }

    /// <summary>Adds up the budget that a block's components need.</summary>
    /// <param name="objects">The object count of the block, without the extra cost of curves, slides and rails.</param>
    public static BlockWeight Of(List<Component> parts, long objects)
    {
        var pieces = parts.OfType<ProceduralBase>().ToList();
        var curvesSlidesAndRails = pieces.Count(piece => piece is not ProceduralBlock);
        var readyMeshes = parts.OfType<MeshFilter>().Where(filter => filter.GetComponent<ProceduralBase>() is null);

        // Subtract the lights and bodies that reserve their budget themselves. The first count may not include all of these, so the
        // difference can be negative.
        var lights = parts.Count(part => part is Light) - CountReservedBySelf(BudgetKind.Lights);
        var bodies = parts.OfType<Rigidbody>().Count(CountsAsFalling) - CountReservedBySelf(BudgetKind.SimulatedPoints);
        return new BlockWeight(
            Objects: objects + ExtraObjectsOfPiece * curvesSlidesAndRails,
            Triangles: readyMeshes.Sum(filter => filter.SharedMesh?.TriangleCount ?? 0L),
            Pieces: pieces.Count,
            Lights: Math.Max(lights, 0),
            SimulatedPoints: PointsPerBody * Math.Max(bodies, 0));

        int CountReservedBySelf(BudgetKind kind) => parts.OfType<IReservesForItself>().Count(part => part.ReservedKind == kind);
    }

    /// <summary>The object count of an added fragment. The second one is free, so that 10,000 blocks can both move and turn.</summary>
    /// <param name="index">The position among the fragments that authors added to the same block.</param>
    public static int ObjectsOfAddedFragment(int index) => index == 1 ? 0 : ObjectsPerAddedFragment;

    /// <summary>The sum of <see cref="ObjectsOfAddedFragment"/> for all fragments that authors added to blocks.</summary>
    public static long ObjectsOfAddedFragments(IEnumerable<BlockFragment> fragments)
    {
        var addedFragments = fragments.Where(fragment => BlockFragment.DynamicComopnents.ContainsKey(fragment.Name));
        long objects = 0;
        foreach (var (_, count) in addedFragments.CountBy(fragment => fragment.SceneObject))
            for (var index = 0; index < count; index++) objects += ObjectsOfAddedFragment(index);
        return objects;
    }

    public static BlockWeight Heaviest(IEnumerable<BlockWeight> all) => all.Aggregate(static (a, b) => new BlockWeight(
        Math.Max(a.Objects, b.Objects), Math.Max(a.Triangles, b.Triangles), Math.Max(a.Pieces, b.Pieces),
        Math.Max(a.Lights, b.Lights), Math.Max(a.SimulatedPoints, b.SimulatedPoints)));

    /// <summary>Multiplies all amounts. Products that are too large for a long are set to its maximum.</summary>
    public BlockWeight Times(double count) => new(
        (long)(count * Objects), (long)(count * Triangles), (long)(count * Pieces), (long)(count * Lights),
        (long)(count * SimulatedPoints));

    /// <summary>Whether the budget has enough left. If not, logs that the named object is left out.</summary>
    public bool FitsOrReports(string name) =>
        Array.TrueForAll(Shares, share => LevelBudget.Current.AllowsOrReports(share.Kind, share.Amount, name));

    public void ReserveFor(EngineObject owner)
    {
        foreach (var (kind, amount) in Shares) LevelBudget.Current.Reserve(owner, kind, amount);
    }

    /// <summary>Replaces the owner's share of the budget by this weight. If it doesn't fit, the owner has no share afterwards.</summary>
    public bool TryReserveFor(EngineObject owner, string name)
    {
        var nothing = default(BlockWeight);
        nothing.ReserveFor(owner);
        if (!FitsOrReports(name)) return false;
        ReserveFor(owner);
        return true;
    }

    /// <summary>
    /// Whether the body counts as a falling or rolling one, like marbles and boulders. Blocks that authors let fall have a budget of
    /// their own: <see cref="BudgetKind.LooseBodies"/>.
    /// </summary>
    private static bool CountsAsFalling(Rigidbody body) =>
        body.GetComponent<GameEntity>() is not null || (!body.IsKinematic && body.GetComponent<RidigbodyBlock>() is null);
}
