using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>Prevents the main menu from showing custom levels that have frozen the game. Also tells the player about them.</summary>
public static class StuckBackdrops
{
    /// <summary>Names of the levels that <see cref="TellPlayer"/> has to mention.</summary>
    private static readonly List<string> unreportedNames = [];

    static StuckBackdrops() => Application.Ended += unreportedNames.Clear;

    /// <summary>Returns the levels that may be shown behind the menu. Remembers new stuck levels for <see cref="TellPlayer"/>.</summary>
    public static IEnumerable<GameplaySettings> ExcludeAndRemember(IReadOnlyList<GameplaySettings> backdrops)
    {
        if (!BackdropNote.AnyExist) return backdrops;

        var allowed = new List<GameplaySettings>();
        var stuckCampaigns = new HashSet<Campaign>();
        var hasNewProblem = false;
        foreach (var backdrop in backdrops)
        {
            var finding = backdrop.Level.Custom ? new BackdropNote(backdrop.Level).FindAndMarkAsKnown() : BackdropNote.Finding.None;
            if (finding == BackdropNote.Finding.None)
            {
                // After a stuck level, also skip the following levels of its campaign. The game might get stuck in each of them in turn.
                if (!stuckCampaigns.Contains(backdrop.Campaign)) allowed.Add(backdrop);
                continue;
            }

            // "Misc" is a collection of unrelated levels, so a stuck level says nothing about the other levels there.
            if (!backdrop.Campaign.IsMisc) stuckCampaigns.Add(backdrop.Campaign);

            // A level that is in use may be freezing another running copy of the game at this moment.
            if (finding is BackdropNote.Finding.New or BackdropNote.Finding.InUse) hasNewProblem = true;
            if (finding == BackdropNote.Finding.New) unreportedNames.Add(NameOf(backdrop));
        }

        // The game must not get stuck twice in a row, so after a new problem only built-in levels are shown.
        return hasNewProblem ? allowed.Where(backdrop => !backdrop.Level.Custom) : allowed;
    }

    /// <summary>Tells the player which levels are no longer shown behind the menu. Mentions each level only once.</summary>
    public static void TellPlayer()
    {
        if (unreportedNames.Count == 0) return;
        var message = $"The game froze on the level behind the menu: [{string.Join("], [", unreportedNames)}]. "
            + "Another one takes its place until you save or reinstall it.";
        unreportedNames.Clear();
        DialogUiManager.Instance.OkAsync(GoogleIcons.warning, "menu level left out", message).Forget();
    }

    private static string NameOf(GameplaySettings backdrop) =>
        backdrop.Campaign.IsMisc ? backdrop.Level.Name! : $"{backdrop.Campaign.Name} / {backdrop.Level.Name}";
}
