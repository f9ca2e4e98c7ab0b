using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>The prizes that secrets can give in the current campaign, and the messages about them.</summary>
internal static class Prizes
{
    /// <summary>Seconds from the moment a ball touches a prize until the prize is revealed, in real time.</summary>
    public const float RevealDelay = 0.5f;

    /// <summary>Null outside a campaign, and for a campaign whose progress isn't known.</summary>
    public static CampaignProgressManager? Progress =>
        LevelSession.Settings.Campaign?.Name is { } name ? Context.Instance?.GameProgressManager?.Managers.GetValueOrDefault(name) : null;

    public static SkinManager? Skins => Context.Instance?.SkinManager;

    /// <summary>The campaign's locked levels outside its chapters.</summary>
    public static List<string> LockedLevels =>
        LevelSession.Settings.Campaign?.UnlockableLevels.FindAll(entry => entry.Level is { Locked: true }).ConvertAll(entry => entry.Name!)
        ?? [];

    /// <summary>Returns the current name of a level that may have been renamed since a secret stored its name.</summary>
    public static string CurrentLevelName(string storedName)
    {
        var session = LevelSession.Settings;
        var levels = session.Campaign?.AllLevels.ConvertAll(entry => entry.Level!) ?? [];
        if (levels.Exists(level => level.Name == storedName)) return storedName;

        var renamed = levels.FindAll(level => level.FormerNames.ContainsKey(storedName));

        // Several levels may once have had this name. Prefer those from the secret's own workshop item, because other authors can use any
        // name. Among these, prefer locked levels, and finally the level that was renamed last.
        var best = renamed
            .OrderByDescending(level => level.WorkshopId == session.Level?.WorkshopId)
            .ThenByDescending(level => level.Locked)
            .ThenByDescending(level => level.FormerNames[storedName])
            .FirstOrDefault();
        return best?.Name ?? storedName;
    }

    /// <summary>Reveals a prize after a delay. The routine has no owner, so it runs even if the level hides the prize meanwhile.</summary>
    public static void RevealLater(Component prize, Action reveal) => Routines.After(null, Wait.RealSeconds(RevealDelay), () =>
    {
        if (prize.IsAlive) reveal();
    });

    /// <summary>Saves at once, because the player may leave before anything else is saved.</summary>
    public static void SetUnlocked(string level, bool unlocked)
    {
        if (Progress is not { } progress) return;
        progress.SetUnlocked(level, unlocked);
        Context.Instance.GameProgressManager.Save();
    }

    /// <param name="kind">"Level" or "Skin".</param>
    public static void Announce(string kind, string name) =>
        Toasts.Instance?.Bottom.Show(
            GoogleIcons.lock_icon, kind, $"{kind} {name} has been unlocked", duration: 2, independentUpdate: Clock.Scale == 0);
}
