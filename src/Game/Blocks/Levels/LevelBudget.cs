using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Limits how much a level may create in total, so that it can't hang the game or use up its memory. Each reserved share belongs to an
/// object, and is released when that object is destroyed.
/// </summary>
public sealed class LevelBudget
{
    /// <summary>Limits the error messages, since a level may contain any number of objects that don't fit.</summary>
    private const int MaxReports = 100;

    private static LevelBudget? current;

    private readonly long[] reserved = new long[Enum.GetValues<BudgetKind>().Length];

    /// <summary>The shares of idle resources. They don't count towards the limits, since they are released when necessary.</summary>
    private readonly long[] idleReserved = new long[Enum.GetValues<BudgetKind>().Length];

    /// <summary>How much was in memory when the scene began: the sum of <see cref="reserved"/> and <see cref="idleReserved"/>.</summary>
    private readonly long[] usedAtSceneStart = new long[Enum.GetValues<BudgetKind>().Length];
    private readonly Dictionary<EngineObject, long[]> shares = [];

    /// <summary>Sounds and models from the level's files that are in memory but not in use.</summary>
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

    /// <summary>Logs what is left out; null for the program's log.</summary>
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

    /// <summary>Whether the budget has this much left. If not, logs that the named object is left out, but only once.</summary>
    /// <param name="amount">A double, since numbers from downloaded levels could overflow a long when they are multiplied.</param>
    public bool AllowsOrReports(BudgetKind kind, double amount, string name)
    {
        if (amount >= 0 && amount <= Left(kind)) return true;
        ReportLeftOut(kind, name);
        return false;
    }

    /// <summary>Logs that an object is left out, once for each name.</summary>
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

    /// <summary>Replaces the owner's share of that kind if the budget allows it. Otherwise, the share is 0.</summary>
    /// <param name="name">The name to report; by default the owner's.</param>
    public bool TryReserve(EngineObject owner, BudgetKind kind, double amount, string? name = null)
    {
        Release(owner, kind);
        if (!AllowsOrReports(kind, amount, name ?? owner.Name)) return false;
        Reserve(owner, kind, (long)Math.Ceiling(amount));
        return true;
    }

    /// <summary>Like <see cref="TryReserve"/>, but the owner keeps its old share if the budget doesn't allow the new one.</summary>
    public bool TryChangeReservation(EngineObject owner, BudgetKind kind, double amount, string? name = null)
    {
        var oldAmount = shares.TryGetValue(owner, out var share) ? share[(int)kind] : 0;
        if (TryReserve(owner, kind, amount, name)) return true;
        Reserve(owner, kind, oldAmount);
        return false;
    }

    /// <summary>
    /// Sets the owner's share without checking the limit, for shares that were allowed before the owner existed. Destroys idle resources if
    /// their memory is needed.
    /// </summary>
    public void Reserve(EngineObject owner, BudgetKind kind, long amount)
    {
        if (!owner.IsAlive) return;
        MarkUsed(owner);
        if (!shares.TryGetValue(owner, out var share))
        {
            share = new long[reserved.Length];
            shares.Add(owner, share);
            owner.Destroyed += RemoveOwner;
        }

        reserved[(int)kind] += amount - share[(int)kind];
        share[(int)kind] = amount;
        var growthSinceSceneStart = reserved[(int)kind] - usedAtSceneStart[(int)kind];
        LevelMemory.NoteGrowth(kind, growthSinceSceneStart);
        if (idleReserved[(int)kind] > 0) DestroyIdle(kind);
    }

    /// <summary>Must be called whenever a resource that is already in memory is used again.</summary>
    public void MarkUsed(EngineObject resource)
    {
        if (idle.Remove(resource)) MoveShare(shares[resource], idleReserved, reserved);
    }

    /// <summary>
    /// Called when a resource is no longer in use. Must not be called while a level is built or played: idle resources don't count, so the
    /// level could load any number of files.
    /// </summary>
    public void MarkIdle(EngineObject resource)
    {
        if (shares.TryGetValue(resource, out var share) && idle.Add(resource)) MoveShare(share, reserved, idleReserved);
    }

    /// <summary>Releases the owner's share of that kind, although the owner itself still exists.</summary>
    public void Release(EngineObject owner, BudgetKind kind)
    {
        if (shares.ContainsKey(owner)) Reserve(owner, kind, 0);
    }

    /// <summary>Releases the previous scene's objects. Otherwise, they would stay in memory until the budget is used again.</summary>
    internal static void ForgetLastScene()
    {
        // The getter calls BeginScene() if the scene has changed.
        _ = Current;
    }

    /// <summary>Starts a new budget for the next level. Music of the previous level that still plays doesn't count any more.</summary>
    internal static void Renew()
    {
        current?.RemoveOwners(current.shares.Keys);
        current = null;
    }

    /// <summary>
    /// Releases the shares of the previous scene's objects. Resources from the level's files stay in memory for the new scene: sounds and
    /// models become idle until they are used again, but textures keep their shares, since the level's materials still use them.
    /// </summary>
    private void BeginScene()
    {
        scene = SceneManager.Active;
        Logger = null;
        reported.Clear();
        RemoveOwners(shares.Keys.Where(static owner => owner is SceneObject or Component));
        foreach (var resource in shares.Keys.Where(static owner => owner is AudioClip or Mesh)) MarkIdle(resource);
        for (var kind = 0; kind < usedAtSceneStart.Length; kind++) usedAtSceneStart[kind] = reserved[kind] + idleReserved[kind];
    }

    /// <summary>Destroys idle resources until the total in memory is within the limit.</summary>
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

    /// <summary>Releases all shares of objects that may still exist.</summary>
    private void RemoveOwners(IEnumerable<EngineObject> owners)
    {
        foreach (var owner in owners.ToList())
        {
            // Music may continue to play in the next level. Its event must not keep this budget in memory.
            owner.Destroyed -= RemoveOwner;
            RemoveOwner(owner);
        }
    }

    /// <summary>Releases all shares of an object.</summary>
    private void RemoveOwner(EngineObject owner)
    {
        MarkUsed(owner);
        if (!shares.Remove(owner, out var share)) return;
        for (var kind = 0; kind < share.Length; kind++) reserved[kind] -= share[kind];
    }
}
