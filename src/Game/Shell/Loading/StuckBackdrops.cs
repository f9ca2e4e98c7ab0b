using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>Leaves out the user's levels in which the game got stuck behind the menu, and tells the player about them.</summary>
public static class StuckBackdrops
{
    /// <summary>The names of levels about which the player hasn't been told yet.</summary>
    private static readonly List<string> newNames = [];

    static StuckBackdrops() => Application.Ended += newNames.Clear;

    /// <summary>Returns the levels that the menu may show, in the same order.</summary>
    public static IEnumerable<GameplaySettings> LeaveOut(IReadOnlyList<GameplaySettings> backdrops)
    {
        if (!BackdropNote.AnyExist) return backdrops;

        var allowed = new List<GameplaySettings>();
        var stuckCampaigns = new HashSet<Campaign>();
        var mayGetStuckAgain = false;
        foreach (var backdrop in backdrops)
        {
            var finding = backdrop.Level.Custom ? new BackdropNote(backdrop.Level).FindAndMarkAsKnown() : BackdropNote.Finding.None;
            if (finding == BackdropNote.Finding.None)
            {
                // The rest of a stuck level's campaign is left out, too: the game might get stuck in each of hundreds of such levels.
                if (!stuckCampaigns.Contains(backdrop.Campaign)) allowed.Add(backdrop);
                continue;
            }

            if (!backdrop.Campaign.IsMisc) stuckCampaigns.Add(backdrop.Campaign);
            if (finding != BackdropNote.Finding.Known) mayGetStuckAgain = true;
            if (finding == BackdropNote.Finding.New) newNames.Add(NameOf(backdrop));
        }

        // The game must not get stuck twice in a row, so this time only levels that came with it may be shown.
        return mayGetStuckAgain ? allowed.Where(backdrop => !backdrop.Level.Custom) : allowed;
    }

    public static void TellPlayer()
    {
        if (newNames.Count == 0) return;
        var message = $"The game froze on the level behind the menu: [{string.Join("], [", newNames)}]. "
            + "Another one takes its place until you save or reinstall it.";
        newNames.Clear();
        DialogUiManager.Instance.OkAsync(GoogleIcons.warning, "menu level left out", message).Forget();
    }

    private static string NameOf(GameplaySettings backdrop) =>
        backdrop.Campaign.IsMisc ? backdrop.Level.Name! : $"{backdrop.Campaign.Name} / {backdrop.Level.Name}";
}
