/*
 * Plays a list of heavy levels within one process, so that whatever a level leaves behind is still
 * there when the next one loads. The write step stores each level in a folder beside the starting
 * level. PlayAll then loads them by name in list order.
 */
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Limits;

namespace Rollendra.Bench;

/// <summary>The heaviest levels, one after the other in one run of the game, and the last one twice.</summary>
internal static class HeavyCampaign
{
    private static readonly string[] levels = ["many pictures", "gale", "heap of blocks", "fine slides", "huge texts", "tubes", "tubes"];

    public static HostileCase Case => new("heavy levels in a row", data =>
    {
        new HostileLevel().WriteTo(data);
        foreach (var name in levels) HostileLevels.All[name]().WriteInto(Path.Combine(HostileLevel.FolderIn(data), "..", name));
        return ["--level", HostileLevel.Name];
    })
    {
        Visit = PlayAll,
    };

    private static void PlayAll(Visitor visitor)
    {
        var campaign = GameManager.Instance!.Settings.Campaign;
        foreach (var name in levels)
        {
            var level = campaign.AllLevels.Single(entry => entry.Name == name).Level!;
            // Held weakly, so that the wait below can tell the new manager from the old one
            // without keeping the old one in memory.
            var last = new WeakReference(GameManager.Instance);
            LevelLoader.Instance.LoadLevel(new GameplaySettings(campaign, level, Context.Settings.RacePlayers));
            visitor.Until(() => GameManager.Instance is { Loaded: true } now && !ReferenceEquals(now, last.Target));
            visitor.Step();
            visitor.Look();
        }
    }
}
