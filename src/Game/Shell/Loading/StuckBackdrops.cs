using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>Leaves out the user's levels in which the game got stuck behind the menu, and tells the player about them.</summary>
public static class StuckBackdrops
{
    private static readonly List<string> untold = [];

    static StuckBackdrops() => Application.Ended += untold.Clear;

    /// <summary>Returns the levels that the menu may show, in the same order.</summary>
    public static IEnumerable<GameplaySettings> LeaveOut(IReadOnlyList<GameplaySettings> backdrops)
    {
        if (!BackdropNote.AnyExist) return backdrops;

        var left = new List<GameplaySettings>();
        var stuckIn = new HashSet<Campaign>();
        var isSafe = true;
        foreach (var backdrop in backdrops)
        {
            var found = backdrop.Level.Custom ? new BackdropNote(backdrop.Level).Find() : BackdropNote.Finding.None;
            if (found == BackdropNote.Finding.None)
            {
                // The rest of its campaign is left out, too: it may hold hundreds of such levels, and the game would get stuck in each.
                if (!stuckIn.Contains(backdrop.Campaign)) left.Add(backdrop);
                continue;
            }

            if (!backdrop.Campaign.IsMisc) stuckIn.Add(backdrop.Campaign);
            isSafe &= found == BackdropNote.Finding.Known;
            if (found == BackdropNote.Finding.New) untold.Add(NameOf(backdrop));
        }

        // The game must not get stuck twice in a row, so this time only levels that came with it may be shown.
        return isSafe ? left : left.Where(backdrop => !backdrop.Level.Custom);
    }

    public static void Tell()
    {
        if (untold.Count == 0) return;
        var message = $"The game froze on the level behind the menu: [{string.Join("], [", untold)}]. "
            + "Another one takes its place until you save or reinstall it.";
        untold.Clear();
        DialogUiManager.Instance.OkAsync(GoogleIcons.warning, "menu level left out", message).Forget();
    }

    private static string NameOf(GameplaySettings backdrop) =>
        backdrop.Campaign.IsMisc ? backdrop.Level.Name! : $"{backdrop.Campaign.Name} / {backdrop.Level.Name}";
}
