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
    private const long MaxGrowthInBytes = 150L << 20;

    /// <summary>A level is large if it uses more than an eighth of a limit of the budget. No built-in level does.</summary>
    private const int LargeDivisor = 8;

    private static readonly ConditionalWeakTable<object, Action> caches = [];
    private static (Level? Level, string? Folder) openLevel;
    private static long? memoryAtFirstRestart;
    private static bool grewLarge;

    static LevelMemory() => Application.Ended += () => SwitchTo(default);

    /// <summary>A level that is opened again keeps its caches, unless it was renamed: its files then have other paths.</summary>
    public static void Open(Level level)
    {
        var isRestart = openLevel == (level, level.Path);
        if (!isRestart) SwitchTo((level, level.Path));

        LevelBudget.ForgetLastScene();
        var wasLarge = grewLarge;
        grewLarge = false;
        var memory = Environment.WorkingSet;
        memoryAtFirstRestart ??= memory;

        // Restarting a small level leaves little behind and must be quick, so it mostly skips the cleanup.
        var canSkipCleanup = isRestart && !wasLarge && memory < memoryAtFirstRestart + MaxGrowthInBytes;
        if (canSkipCleanup) return;
        memoryAtFirstRestart = null;
        MemoryTrimmer.Clear();
    }

    /// <summary>To be called when files may have changed: the open level then counts as another one when it is opened again.</summary>
    public static void ForgetOpenLevel() => openLevel = default;

    /// <summary>Registers a cache that is to be cleared when another level opens.</summary>
    /// <param name="owner">The cache's owner. The reference is weak, since each save in the editor replaces the level's materials.</param>
    public static void RegisterCache(object owner, Action clear) => caches.AddOrUpdate(owner, clear);

    /// <summary>Remembers whether the level has grown large, so that its restart frees the memory.</summary>
    /// <param name="grown">How much more of the kind there is than when the scene began.</param>
    public static void NoteGrowth(BudgetKind kind, long grown) =>
        grewLarge |= NeedsMemoryAtRestart(kind) && grown > LevelBudget.Limit(kind) / LargeDivisor;

    private static bool NeedsMemoryAtRestart(BudgetKind kind) =>
        kind is BudgetKind.Objects or BudgetKind.Triangles or BudgetKind.Pixels or BudgetKind.ScriptNodes;

    private static void SwitchTo((Level?, string?) level)
    {
        openLevel = level;
        foreach (var (_, clear) in caches.ToList()) clear();
        caches.Clear();
        LevelBudget.Renew();
    }
}
