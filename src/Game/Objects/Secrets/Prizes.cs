using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>What the secrets of the campaign that is being played can give, and how the player hears of it.</summary>
internal static class Prizes
{
    /// <summary>Between the touch and the reveal, in seconds of real time.</summary>
    public const float RevealDelay = 0.5f;

    /// <summary>None outside a campaign, and in one that the progress doesn't know.</summary>
    public static CampaignProgressManager? Progress =>
        LevelSession.Settings.Campaign?.Name is { } name ? Context.Instance?.GameProgressManager?.Managers.GetValueOrDefault(name) : null;

    public static SkinManager? Skins => Context.Instance?.SkinManager;

    /// <summary>The campaign's locked levels outside its chapters.</summary>
    public static List<string> LockedLevels =>
        LevelSession.Settings.Campaign?.UnlockableLevels.FindAll(entry => entry.Level is { Locked: true }).ConvertAll(entry => entry.Name!)
        ?? [];

    /// <summary>
    /// The present name of the level that a secret names. It may have been renamed since; of several that had the name, a locked one is
    /// meant, and the latest. A stranger's level can claim any name, so those from the same source as the secret go first.
    /// </summary>
    public static string PresentName(string level)
    {
        var session = LevelSession.Settings;
        var levels = session.Campaign?.AllLevels.ConvertAll(entry => entry.Level!) ?? [];
        if (levels.Exists(other => other.Name == level)) return level;
        return levels.FindAll(other => other.FormerNames.ContainsKey(level))
            .MaxBy(other => (other.WorkshopId == session.Level?.WorkshopId, other.Locked, other.FormerNames[level]))?.Name ?? level;
    }

    /// <summary>Whoever touched a prize gets it, also if the level hides it before the reveal.</summary>
    public static void Reveal(Component prize, Action reveal) => Routines.After(null, Wait.RealSeconds(RevealDelay), () =>
    {
        if (prize.IsAlive) reveal();
    });

    /// <summary>Saves at once: the player may well leave before anything else does.</summary>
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
