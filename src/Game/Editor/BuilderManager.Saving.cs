using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Objects;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

// Saving, and protection against losing unsaved changes.
public sealed partial class BuilderManager
{
    private const string SaveFailed = "Save Failed";

    public bool isUnsaveChanged() => IsLoaded && CurrentSnapshot() != cachedGroup;

    /// <summary>Runs an action that closes the open section. If there are unsaved changes, asks first whether to save them.</summary>
    /// <param name="stayed">Runs instead of the action if the user cancels or if saving fails.</param>
    public void WarnSave(Action action, Action? stayed = null)
    {
        if (isUnsaveChanged()) AskToSave(action, stayed).Forget();
        else action();
    }

    /// <summary>Checks that the level has a start for every player, saves it, and shows whether that succeeded.</summary>
    /// <param name="callback">Runs only if saving succeeded.</param>
    public void SaveLevel(Action? callback = null)
    {
        if (IsLoaded && IsRoot && FindStartError() is { } startError)
        {
            OnMessage?.Invoke(GoogleIcons.error, SaveFailed, startError);
            return;
        }

        if (!TrySave(SaveSectionAndLevel)) return;
        OnMessage?.Invoke(GoogleIcons.check, "Saved", "Level successfully saved");
        callback?.Invoke();
    }

    /// <summary>Saves the blocks of the open section. Unlike <see cref="SaveLevel"/>, it shows no messages and throws on errors.</summary>
    public void SaveCurrentSection() => SaveSection(SceneObject, Section);

    public void SaveSection(SceneObject group, string sectionId)
    {
        if (!IsLoaded) throw new InvalidOperationException("The level was not loaded completely; saving it would lose its blocks.");
        if (sectionId != Root && group.Transform.ChildCount == 0) throw new InvalidOperationException("A group needs at least one block.");
        PrefabProvider.Save(group, sectionId);
    }

    /// <summary>Saves the open section and opens another one. If saving fails, shows the error and keeps the section open.</summary>
    public void SaveAndLoadSection(string sectionId)
    {
        if (TrySave(SaveCurrentSection)) Load(Level!, sectionId);
    }

    /// <summary>Replaces the open section by a backup. Backs up its last saved state and its current state first.</summary>
    public void OverrideSection(TreeNode<SerializedBlock> overrideBlock)
    {
        if (TrySave(() => ReplaceSavedSection(overrideBlock))) Reload();
    }

    /// <summary>Asks whether to save, to continue without saving, or to cancel.</summary>
    /// <param name="leave">Closes the open section. Not called if the user cancels or if saving fails.</param>
    private async Task AskToSave(Action leave, Action? stayed)
    {
        var shouldSave = await DialogUiManager.Instance.BuilderYesNoCancelAsync(
            GoogleIcons.save, "Unsave Changes", "Your level has unsaved changes. Do you want to save the level now ?",
            callback: AddTooltips);
        if (!IsAlive) return;

        // The "no" button discards the changes, but is easily mistaken for "cancel". Back them up first.
        if (shouldSave is false) backup.BackUpNow();

        // SaveLevel invokes the callback before it returns, and only if saving succeeded.
        var canLeave = shouldSave is false;
        if (shouldSave is true) SaveLevel(callback: () => canLeave = true);
        if (canLeave) leave();
        else stayed?.Invoke();

        static void AddTooltips(Dialog dialog)
        {
            foreach (var (button, text) in dialog.Actions.Zip(["Save", "Go on without saving", "Stay here"])) button.WithTooltip(text);
        }
    }

    private void ReplaceSavedSection(TreeNode<SerializedBlock> tree)
    {
        BackUpSavedSection();
        if (IsLoaded) backup.SaveIfNew(CurrentSnapshot());
        if (IsRoot) Level!.ResourceManager!.Write("block.json", tree);
        else PrefabProvider.BlockProvider.Save(tree, Section);
    }

    /// <summary>Backs up the last saved state of the section, which may contain blocks that have been deleted since.</summary>
    private void BackUpSavedSection()
    {
        // If the level's file couldn't be read, rename it. The author may still be able to repair it.
        if (CurrentBlockGroup?.Block is not { } saved) SafeFile.SetAside(Path.Combine(Level!.Path!, "block.json"));
        else if (!IsLoaded || saved != CurrentSnapshot()) backup.SaveIfNew(saved);
    }

    /// <summary>Saves the blocks of the open section, and then the level's settings.</summary>
    private void SaveSectionAndLevel()
    {
        SaveCurrentSection();
        RefreshLevelAndCampaign();

        // A global group can also be edited while a read-only level is open. The settings of that level can't be saved.
        if (IsRoot || Level!.Writable)
        {
            Level!.Version = Application.Version;
            DataLayer.LevelManager.Save(Level, refresh: true);
        }

        // Later changes are detected by comparing the blocks with this saved state.
        cachedGroup = CurrentBlockGroup!.Block;
    }

    /// <summary>Runs an action that saves something. If it throws, shows the error and returns false.</summary>
    private bool TrySave(Action save)
    {
        try
        {
            save();
            return true;
        }
        catch (Exception error)
        {
            Logger.LogError(error, SaveFailed);
            OnMessage?.Invoke(GoogleIcons.error, SaveFailed, error.Message);
            return false;
        }
    }

    /// <summary>Returns an error text if a player has no start in the level; otherwise null.</summary>
    private static string? FindStartError()
    {
        var starts = SceneManager.FindAllByTag(Tags.StartCheckpoint);
        if (starts.Count == 0) return "Level does not contain start component";

        var players = starts.SelectMany(start => start.GetComponents<StartCheckpoint>()).SelectMany(start => start.StartingPlayers);
        var hasAllPlayers = players.Distinct().Count() == Player.Defaults.Count;
        return hasAllPlayers ? null : "Level does not contain start blocks for all players";
    }
}
