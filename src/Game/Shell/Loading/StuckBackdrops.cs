using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>Keeps the menu from the user's levels in which the game got stuck there, whatever the reason, and tells the player.</summary>
public static class StuckBackdrops
{
    private static readonly List<string> untold = [];

    static StuckBackdrops() => Application.Ended += untold.Clear;

    /// <summary>What the menu may be opened before, in the same order.</summary>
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
                // A campaign may hold hundreds of the kind, and each would cost a start.
                if (!stuckIn.Contains(backdrop.Campaign)) left.Add(backdrop);
                continue;
            }

            if (!backdrop.Campaign.IsMisc) stuckIn.Add(backdrop.Campaign);
            isSafe &= found == BackdropNote.Finding.Known;
            if (found == BackdropNote.Finding.New) untold.Add(NameOf(backdrop));
        }

        // Twice in a row would be once too often, so this time it is a level that came with the game.
        return isSafe ? left : left.Where(backdrop => !backdrop.Level.Custom);
    }

    public static void Tell()
    {
        if (untold.Count == 0) return;
        var message = $"The game got stuck in [{string.Join("], [", untold)}] behind the menu. "
            + "Another level runs there until that one is saved or installed anew.";
        untold.Clear();
        DialogUiManager.Instance.OkAsync(GoogleIcons.warning, "menu level left out", message).Forget();
    }

    private static string NameOf(GameplaySettings backdrop) =>
        backdrop.Campaign.IsMisc ? backdrop.Level.Name! : $"{backdrop.Campaign.Name} / {backdrop.Level.Name}";
}
