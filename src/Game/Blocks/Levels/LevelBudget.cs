using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Limits how much one level may make in total, so that no level can hang the game or use up its memory. Every share has an owner and is
/// free again when the owner is destroyed, so things that are rebuilt, emitted or cloned again and again only count while they exist.
/// </summary>
public sealed class LevelBudget
{
    /// <summary>The log has a limit too, since a level can contain any number of names.</summary>
    private const int MaxReports = 100;

    private static LevelBudget? current;

    private readonly long[] reserved = new long[Enum.GetValues<BudgetKind>().Length];

    /// <summary>The shares of idle resources. They don't count, since these resources are destroyed when their room is needed.</summary>
    private readonly long[] idleReserved = new long[Enum.GetValues<BudgetKind>().Length];

    /// <summary>The sum of <see cref="reserved"/> and <see cref="idleReserved"/> when the scene began.</summary>
    private readonly long[] atSceneStart = new long[Enum.GetValues<BudgetKind>().Length];
    private readonly Dictionary<EngineObject, long[]> shares = [];

    /// <summary>Sounds and models that were read from the level's files but aren't in use.</summary>
    private readonly HashSet<EngineObject> idle = [];
    private readonly HashSet<(BudgetKind, string)> reported = [];
    private LoadedScene scene = SceneManager.Active;

    private LevelBudget()
    {
    }

    /// <summary>The budget of the level that is being played or edited.</summary>
    public static LevelBudget Current
    {
        get
        {
            current ??= new LevelBudget();
            if (current.scene != SceneManager.Active) current.BeginScene();
            return current;
        }
    }

    /// <summary>Reports what is left out. If null, the program's log does.</summary>
    public ILogger? Logger { get; set; }

    public static long Limit(BudgetKind kind) => kind switch
    {
        BudgetKind.Objects => 32_000,
        BudgetKind.Pieces => 20_000,
        BudgetKind.Triangles => 1_400_000,
        BudgetKind.Pixels => 40_000_000,
        BudgetKind.Samples => 64_000_000,
        BudgetKind.SimulatedPoints => 50_000,
        BudgetKind.Particles => 100_000,
        BudgetKind.Lights => 256,
        BudgetKind.Messages => 100,
        BudgetKind.LooseBodies => 1000,
        BudgetKind.ScriptNodes => 500_000,
        BudgetKind.CutSteps => 40_000_000,
        _ => throw new ArgumentOutOfRangeException(nameof(kind)),
    };

    public long Left(BudgetKind kind) => Math.Max(Limit(kind) - reserved[(int)kind], 0);

    /// <summary>Whether this much more may be made. If not, the name is reported as left out, but only once.</summary>
    /// <param name="amount">A double, so that products of a stranger's numbers can't overflow.</param>
    public bool AllowsOrReports(BudgetKind kind, double amount, string name)
    {
        if (amount >= 0 && amount <= Left(kind)) return true;
        ReportLeftOut(kind, name);
        return false;
    }

    /// <summary>Reports something as left out, once for each name.</summary>
    public void ReportLeftOut(BudgetKind kind, string name)
    {
        if (reported.Count >= MaxReports) return;
        var isNew = reported.Add((kind, name));
        if (!isNew) return;

        var message = $"[{name}] makes the level too large and is left out. ({kind}: at most {Limit(kind)})";
        if (kind == BudgetKind.Pixels) message += " Smaller pictures or texts help.";
        if (Logger is null) EngineLog.Error(message);
        else Logger.LogError(message);
    }

    /// <summary>Replaces the owner's share of that kind, if the budget allows it. After a refusal the share is 0.</summary>
    /// <param name="name">The name to report; by default the owner's.</param>
    public bool TryReserve(EngineObject owner, BudgetKind kind, double amount, string? name = null)
    {
        GiveBack(owner, kind);
        if (!AllowsOrReports(kind, amount, name ?? owner.Name)) return false;
        Reserve(owner, kind, (long)Math.Ceiling(amount));
        return true;
    }

    /// <summary>
    /// Like <see cref="TryReserve"/>, but after a refusal the owner keeps its old share, since it goes on with what it has.
    /// </summary>
    public bool TryReserveOrKeep(EngineObject owner, BudgetKind kind, double amount, string? name = null)
    {
        var oldAmount = shares.TryGetValue(owner, out var share) ? share[(int)kind] : 0;
        if (TryReserve(owner, kind, amount, name)) return true;
        Reserve(owner, kind, oldAmount);
        return false;
    }

    /// <summary>Sets the owner's share without asking, for what was allowed before its owner existed.</summary>
    public void Reserve(EngineObject owner, BudgetKind kind, long amount)
    {
        if (!owner.IsAlive) return;
        MarkUsed(owner);
        if (!shares.TryGetValue(owner, out var share))
        {
            share = new long[reserved.Length];
            shares.Add(owner, share);
            owner.Destroyed += EndShares;
        }

        reserved[(int)kind] += amount - share[(int)kind];
        share[(int)kind] = amount;
        LevelMemory.NoteGrowth(kind, reserved[(int)kind] - atSceneStart[(int)kind]);
        if (idleReserved[(int)kind] > 0) DestroyIdle(kind);
    }

    /// <summary>To be called whenever a resource that is already in memory is asked for again.</summary>
    public void MarkUsed(EngineObject resource)
    {
        if (idle.Remove(resource)) MoveShare(shares[resource], idleReserved, reserved);
    }

    /// <summary>
    /// For a resource that isn't in use any more. Must not be called while a level is built or played, otherwise the level could read files
    /// without end.
    /// </summary>
    public void MarkIdle(EngineObject resource)
    {
        if (shares.TryGetValue(resource, out var share) && idle.Add(resource)) MoveShare(share, reserved, idleReserved);
    }

    /// <summary>Ends the owner's share of that kind. For an owner that lives on without what it made.</summary>
    public void GiveBack(EngineObject owner, BudgetKind kind)
    {
        if (shares.ContainsKey(owner)) Reserve(owner, kind, 0);
    }

    /// <summary>Lets go of the last scene's owners. Otherwise they'd stay in memory until somebody uses the budget again.</summary>
    internal static void ForgetLastScene()
    {
        // The getter does it when the scene has changed.
        _ = Current;
    }

    /// <summary>Gives the next level the whole budget. Nothing of the last level is in memory now, except music that plays on.</summary>
    internal static void Renew()
    {
        current?.EndShares(current.shares.Keys);
        current = null;
    }

    /// <summary>
    /// Ends the shares of the last scene's objects. What was read from the level's files stays in memory for the new scene: pictures still
    /// count, since materials use them, but sounds and models are idle until they are asked for again.
    /// </summary>
    private void BeginScene()
    {
        scene = SceneManager.Active;
        Logger = null;
        reported.Clear();
        EndShares(shares.Keys.Where(static owner => owner is SceneObject or Component));
        foreach (var resource in shares.Keys.Where(static owner => owner is AudioClip or Mesh)) MarkIdle(resource);
        for (var kind = 0; kind < atSceneStart.Length; kind++) atSceneStart[kind] = reserved[kind] + idleReserved[kind];
    }

    /// <summary>Destroys idle resources until all that is in memory is within the limit.</summary>
    private void DestroyIdle(BudgetKind kind)
    {
        foreach (var resource in idle.Where(resource => shares[resource][(int)kind] > 0).ToList())
        {
            if (reserved[(int)kind] + idleReserved[(int)kind] <= Limit(kind)) return;
            EngineObject.DestroyNow(resource);
        }
    }

    private static void MoveShare(long[] share, long[] from, long[] to)
    {
        for (var kind = 0; kind < share.Length; kind++)
        {
            from[kind] -= share[kind];
            to[kind] += share[kind];
        }
    }

    private void EndShares(IEnumerable<EngineObject> owners)
    {
        // Unsubscribes, since an owner that outlives the scene, such as its music, would otherwise keep all the others in memory.
        foreach (var owner in owners.ToList())
        {
            owner.Destroyed -= EndShares;
            EndShares(owner);
        }
    }

    private void EndShares(EngineObject owner)
    {
        MarkUsed(owner);
        if (!shares.Remove(owner, out var share)) return;
        for (var kind = 0; kind < share.Length; kind++) reserved[kind] -= share[kind];
    }
}
