using System.Runtime.CompilerServices;
using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>Clears the caches of a level's files when another level opens, so that memory use doesn't grow with each level.</summary>
internal static class LevelMemory
{
    /// <summary>How much the memory use may grow through restarts of a small level before the memory is cleaned up.</summary>
    private const long MaxGrowthInBytes = 150L << 20;

    /// <summary>A level is large if it uses more than an eighth of a budget. No built-in level does.</summary>
    private const int LargeDivisor = 8;

    private static readonly ConditionalWeakTable<object, Action> caches = [];
    private static (Level? Level, string? Folder) openLevel;

    /// <summary>The memory use in bytes at the first restart since the last cleanup; null if there was no restart yet.</summary>
    private static long? memoryAtFirstRestart;

    /// <summary>Whether the level has become large since it was last opened or restarted.</summary>
    private static bool grewLarge;

    static LevelMemory() => Application.Ended += () => SwitchTo(default);

    /// <summary>Called before a level is loaded. Clears the caches if it is another level than before, or has been renamed.</summary>
    public static void Open(Level level)
    {
        var isRestart = openLevel == (level, level.Path);
        if (!isRestart) SwitchTo((level, level.Path));

        LevelBudget.ForgetLastScene();
        var memory = Environment.WorkingSet;
        if (isRestart) memoryAtFirstRestart ??= memory;

        // The cleanup takes time, so restarts of a small level skip it until the memory use has grown too much.
        var canSkipCleanup = isRestart && !grewLarge && memory < memoryAtFirstRestart + MaxGrowthInBytes;
        grewLarge = false;
        if (canSkipCleanup) return;
        memoryAtFirstRestart = null;
        MemoryTrimmer.Clear();
    }

    /// <summary>Must be called when files may have changed. The next level to open then clears the caches, even if it's the same.</summary>
    public static void ForgetOpenLevel() => openLevel = default;

    /// <summary>Registers a cache that must be cleared when another level opens.</summary>
    /// <param name="owner">Only referenced weakly, since each save in the editor creates a new owner for the level's materials.</param>
    public static void RegisterCache(object owner, Action clear) => caches.AddOrUpdate(owner, clear);

    /// <summary>Remembers whether the level has become large, so that the memory is cleaned up when it restarts.</summary>
    /// <param name="grown">How much the use of the budget has grown since the scene began.</param>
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
