using System.Runtime.CompilerServices;
using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Knows which level is open, and who keeps something of its files. All of them let go when another opens, so that heavy levels in a row
/// don't add up.
/// </summary>
internal static class LevelMemory
{
    /// <summary>In bytes: what the restarts of a small level may leave behind together.</summary>
    private const long MostPiledUp = 150L << 20;

    /// <summary>A level that draws more than this part of a limit is large; no built-in one is.</summary>
    private const int LargePart = 8;

    private static readonly ConditionalWeakTable<object, Action> keepers = [];
    private static (Level? Level, string? Folder) open;
    private static long? atFirstRestart;
    private static bool grewLarge;

    static LevelMemory() => Application.Ended += () => Change(default);

    /// <summary>The same level keeps all that was read, for the next race. One with a new name has new places for its files.</summary>
    public static void Open(Level level)
    {
        var isAnother = open != (level, level.Path);
        if (isAnother) Change((level, level.Path));

        // The restart of a small level leaves little behind, and must be quick.
        LevelBudget.ForgetLastScene();
        var wasLarge = grewLarge;
        grewLarge = false;
        var memory = Environment.WorkingSet;
        atFirstRestart ??= memory;
        if (!isAnother && !wasLarge && memory < atFirstRestart + MostPiledUp) return;
        atFirstRestart = null;
        Leftovers.Clear();
    }

    /// <summary>Files were changed behind our back, so the level that is open counts as another when it is opened again.</summary>
    public static void Distrust() => open = default;

    /// <summary>To be called by whoever begins to keep something.</summary>
    /// <param name="keeper">Is not kept alive by this: each save in the editor replaces the level's materials.</param>
    public static void Hold(object keeper, Action letGo) => keepers.AddOrUpdate(keeper, letGo);

    /// <param name="grown">How much more of the kind there is than when the scene began.</param>
    public static void Note(BudgetKind kind, long grown) =>
        grewLarge |= NeedsMemoryAtRestart(kind) && grown > LevelBudget.Limit(kind) / LargePart;

    private static bool NeedsMemoryAtRestart(BudgetKind kind) =>
        kind is BudgetKind.Objects or BudgetKind.Triangles or BudgetKind.Pixels or BudgetKind.ScriptNodes;

    private static void Change((Level?, string?) next)
    {
        open = next;
        foreach (var (_, letGo) in keepers.ToList()) letGo();
        keepers.Clear();
        LevelBudget.Renew();
    }
}
