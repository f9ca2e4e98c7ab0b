/*
 * Polls two keys each frame, looks up the unlocked neighbour of the session's current level in the
 * campaign progress, and loads it.
 */
using Rollendra.Engine.Input;
using Rollendra.Game.Data;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Race;

/// <summary>Opens the next or previous unlocked level when the player presses the key for it.</summary>
public sealed class NextPreviousLevelBinding : Component
{
    protected override void Update()
    {
        if (Context.Instance?.GameProgressManager.Current is not { } progress) return;
        // The lookup goes by level name, so the keys do nothing until a level is set.
        if (LevelSession.Settings.Level?.Name is not { } name) return;

        var input = InputLibrary.SystemPlayer;
        if (input.GetButtonDown("Next Level")) Open(progress.GetNextUnlockedLevel(name));
        if (input.GetButtonDown("Previous Level")) Open(progress.GetPreviousUnlockedLevel(name));
    }

    private static void Open(CampaignLevel? entry)
    {
        // Ignores the key press if the lookup gave no level.
        if (entry?.Level != null) LevelLoader.Load(level: entry.Level);
    }
}
