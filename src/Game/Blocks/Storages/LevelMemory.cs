using System.Runtime.CompilerServices;
using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>Lets go of what was read for one level when another is opened, so that heavy levels in a row don't add up.</summary>
internal static class LevelMemory
{
    /// <summary>In bytes: what the restarts of a small level may leave behind together.</summary>
    private const long MostPiledUp = 150L << 20;

    private static readonly ConditionalWeakTable<object, List<Action>> held = [];
    private static string? folder;
    private static long? atFirstRestart;

    static LevelMemory() => Application.Ended += () => Change(null);

    /// <summary>The same level keeps all it has: a restart reads nothing.</summary>
    public static void Open(Level level)
    {
        var isAnother = level.Path != folder;
        if (isAnother) Change(level.Path);

        // The restart of a small level leaves little behind, and must be quick.
        var wasLarge = LevelBudget.DropLast();
        var memory = Environment.WorkingSet;
        atFirstRestart ??= memory;
        if (!isAnother && !wasLarge && memory < atFirstRestart + MostPiledUp) return;
        atFirstRestart = null;
        Leftovers.Clear();
    }

    /// <summary>Files were changed behind our back, so the level that is open counts as another when it is opened again.</summary>
    public static void Distrust() => folder = null;

    /// <param name="owner">Is not kept alive by this: each save in the editor replaces the level's materials.</param>
    public static void Hold(object owner, Action letGo) => held.GetOrCreateValue(owner).Add(letGo);

    private static void Change(string? next)
    {
        folder = next;
        foreach (var letGo in held.SelectMany(owner => owner.Value)) letGo();
        held.Clear();
        LevelBudget.Renew();
    }
}
