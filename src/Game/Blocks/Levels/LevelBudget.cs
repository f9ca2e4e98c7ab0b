using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>
/// How much one level may make in all, so that none can hang the game or take its memory. Every share has an owner and comes back when
/// that is destroyed, so what is rebuilt, emitted or cloned again and again only counts while it exists.
/// </summary>
public sealed class LevelBudget
{
    /// <summary>A level can make up names without end.</summary>
    private const int MostReports = 100;

    private static LevelBudget? current;

    private readonly long[] drawn = new long[Enum.GetValues<BudgetKind>().Length];

    /// <summary>What is in memory but idle. It counts for nothing, since it goes as soon as its room is needed.</summary>
    private readonly long[] spare = new long[Enum.GetValues<BudgetKind>().Length];

    /// <summary>How much of both was there when the scene began.</summary>
    private readonly long[] kept = new long[Enum.GetValues<BudgetKind>().Length];
    private readonly Dictionary<EngineObject, long[]> shares = [];

    /// <summary>Read from the level's files, and not in use.</summary>
    private readonly HashSet<EngineObject> idle = [];
    private readonly HashSet<(BudgetKind, string)> reported = [];
    private LoadedScene scene = SceneManager.Active;

    private LevelBudget()
    {
    }

    /// <summary>That of the level which is played or edited.</summary>
    public static LevelBudget Current
    {
        get
        {
            current ??= new LevelBudget();
            if (current.scene != SceneManager.Active) current.BeginScene();
            return current;
        }
    }

    /// <summary>Who hears what is left out; without one it goes to the program's log.</summary>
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

    public long Left(BudgetKind kind) => Math.Max(Limit(kind) - drawn[(int)kind], 0);

    /// <summary>Whether so much more may be made. If not, it is reported as left out, once for each name.</summary>
    /// <param name="amount">A double, so that products of a stranger's numbers can't overflow.</param>
    public bool Allows(BudgetKind kind, double amount, string name)
    {
        if (amount >= 0 && amount <= Left(kind)) return true;
        LeaveOut(kind, name);
        return false;
    }

    /// <summary>Reports something as left out, once for each name.</summary>
    public void LeaveOut(BudgetKind kind, string name)
    {
        if (reported.Count >= MostReports || !reported.Add((kind, name))) return;

        var message = $"[{name}] makes the level too large and is left out. ({kind}: at most {Limit(kind)})";
        if (kind == BudgetKind.Pixels) message += " Smaller pictures or texts help.";
        if (Logger is null) EngineLog.Error(message);
        else Logger.LogError(message);
    }

    /// <summary>Asks and draws. The amount replaces the owner's share of that kind; after a refusal the owner has none.</summary>
    /// <param name="name">What is reported, if not the owner's name.</param>
    public bool TryDraw(EngineObject owner, BudgetKind kind, double amount, string? name = null)
    {
        GiveBack(owner, kind);
        if (!Allows(kind, amount, name ?? owner.Name)) return false;
        Draw(owner, kind, (long)Math.Ceiling(amount));
        return true;
    }

    /// <summary>The same for owners that go on with what they have after a refusal; they keep its share.</summary>
    public bool TryExchange(EngineObject owner, BudgetKind kind, double amount, string? name = null)
    {
        var had = shares.TryGetValue(owner, out var share) ? share[(int)kind] : 0;
        if (TryDraw(owner, kind, amount, name)) return true;
        Draw(owner, kind, had);
        return false;
    }

    /// <summary>Sets the owner's share without asking: for what <see cref="Allows"/> let through before its owner existed.</summary>
    public void Draw(EngineObject owner, BudgetKind kind, long amount)
    {
        if (!owner.IsAlive) return;
        Use(owner);
        if (!shares.TryGetValue(owner, out var share))
        {
            share = new long[drawn.Length];
            shares.Add(owner, share);
            owner.Destroyed += Forget;
        }

        drawn[(int)kind] += amount - share[(int)kind];
        share[(int)kind] = amount;
        LevelMemory.Note(kind, drawn[(int)kind] - kept[(int)kind]);
        if (spare[(int)kind] > 0) MakeRoom(kind);
    }

    /// <summary>To be told whenever somebody asks for what was read before.</summary>
    public void Use(EngineObject read)
    {
        if (idle.Remove(read)) Shift(shares[read], spare, drawn);
    }

    /// <summary>
    /// For what was read and is in use no more. While a level is built or played nothing is released: it could read without end.
    /// </summary>
    public void Release(EngineObject read)
    {
        if (shares.TryGetValue(read, out var share) && idle.Add(read)) Shift(share, drawn, spare);
    }

    /// <summary>For an owner that lives on without what it made.</summary>
    public void GiveBack(EngineObject owner, BudgetKind kind)
    {
        if (shares.ContainsKey(owner)) Draw(owner, kind, 0);
    }

    /// <summary>The last scene's owners are known until somebody draws again, and would stay in memory.</summary>
    internal static void ForgetLastScene() => _ = Current;

    /// <summary>Another level begins with all there is. Nothing of the last one is in memory, but for music that plays on.</summary>
    internal static void Renew()
    {
        current?.Forget(current.shares.Keys);
        current = null;
    }

    /// <summary>
    /// What was read from the level's files is in no scene, and stays for the next one. Materials keep their pictures; sounds and models
    /// are in use once they are asked for again.
    /// </summary>
    private void BeginScene()
    {
        scene = SceneManager.Active;
        Logger = null;
        reported.Clear();
        Forget(shares.Keys.Where(static owner => owner is SceneObject or Component));
        foreach (var read in shares.Keys.Where(static owner => owner is AudioClip or Mesh)) Release(read);
        for (var kind = 0; kind < kept.Length; kind++) kept[kind] = drawn[kind] + spare[kind];
    }

    private void MakeRoom(BudgetKind kind)
    {
        foreach (var read in idle.Where(read => shares[read][(int)kind] > 0).ToList())
        {
            if (drawn[(int)kind] + spare[(int)kind] <= Limit(kind)) return;
            EngineObject.DestroyNow(read);
        }
    }

    private static void Shift(long[] share, long[] from, long[] to)
    {
        for (var kind = 0; kind < share.Length; kind++)
        {
            from[kind] -= share[kind];
            to[kind] += share[kind];
        }
    }

    private void Forget(IEnumerable<EngineObject> owners)
    {
        // An owner that outlives the scene, such as its music, would keep all the others in memory.
        foreach (var owner in owners.ToList())
        {
            owner.Destroyed -= Forget;
            Forget(owner);
        }
    }

    private void Forget(EngineObject owner)
    {
        Use(owner);
        if (!shares.Remove(owner, out var share)) return;
        for (var kind = 0; kind < share.Length; kind++) drawn[kind] -= share[kind];
    }
}
