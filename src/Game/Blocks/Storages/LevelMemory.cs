using System.Runtime.CompilerServices;
using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Knows which level is open, and who caches parts of its files. All these caches are cleared when another level opens, so that large
/// levels in a row don't add up in memory.
/// </summary>
internal static class LevelMemory
{
    /// <summary>How many bytes the restarts of a small level may leave in memory before it is cleaned up.</summary>
    private const long MostPiledUp = 150L << 20;

    /// <summary>A level that uses more than an eighth of a budget limit is large. No built-in level is.</summary>
    private const int LargePart = 8;

    private static readonly ConditionalWeakTable<object, Action> keepers = [];
    private static (Level? Level, string? Folder) open;
    private static long? atFirstRestart;
    private static bool grewLarge;

    static LevelMemory() => Application.Ended += () => Change(default);

    /// <summary>A level that is opened again keeps its caches, unless it was renamed: its files then have other paths.</summary>
    public static void Open(Level level)
    {
        var isAnother = open != (level, level.Path);
        if (isAnother) Change((level, level.Path));

        // Restarting a small level leaves little behind and must be quick, so it mostly skips the cleanup at the end.
        LevelBudget.ForgetLastScene();
        var wasLarge = grewLarge;
        grewLarge = false;
        var memory = Environment.WorkingSet;
        atFirstRestart ??= memory;
        if (!isAnother && !wasLarge && memory < atFirstRestart + MostPiledUp) return;
        atFirstRestart = null;
        Leftovers.Clear();
    }

    /// <summary>To be called when files may have changed: the open level then counts as another one when it is opened again.</summary>
    public static void Distrust() => open = default;

    /// <summary>Registers a cache that is to be cleared when another level opens.</summary>
    /// <param name="keeper">The cache's owner. The reference is weak, since each save in the editor replaces the level's materials.</param>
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
