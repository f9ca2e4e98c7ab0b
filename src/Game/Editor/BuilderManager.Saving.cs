using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Objects;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

// Saving, and what guards an author's work.
public sealed partial class BuilderManager
{
    private const string SaveFailed = "Save Failed";

    public bool isUnsaveChanged() => IsLoaded && CurrentSnapshot() != cachedGroup;

    /// <summary>Runs an action that leaves the open section. Asks first if there are unsaved changes, and stays if saving fails.</summary>
    /// <param name="stayed">Runs instead of the action when the author stays.</param>
    public void WarnSave(Action action, Action? stayed = null)
    {
        if (isUnsaveChanged()) AskToSave(action, stayed).Forget();
        else action();
    }

    /// <summary>Checks that the level can be played, saves it and says how that went.</summary>
    /// <param name="callback">Runs only when all is saved.</param>
    public void SaveLevel(Action? callback = null)
    {
        if (IsLoaded && IsRoot && FindStartError() is { } startError)
        {
            OnMessage?.Invoke(GoogleIcons.error, SaveFailed, startError);
            return;
        }

        if (!TrySave(SaveSectionAndRecord)) return;
        OnMessage?.Invoke(GoogleIcons.check, "Saved", "Level successfully saved");
        callback?.Invoke();
    }

    /// <summary>Without checks and messages; throws when it fails.</summary>
    public void SaveCurrentSection() => SaveSection(SceneObject, Section);

    public void SaveSection(SceneObject group, string sectionId)
    {
        if (!IsLoaded) throw new InvalidOperationException("The level was not loaded completely; saving it would lose its blocks.");
        if (sectionId != Root && group.Transform.ChildCount == 0) throw new InvalidOperationException("A group needs at least one block.");
        PrefabProvider.Save(group, sectionId);
    }

    /// <summary>Saves the open section and opens another. If saving fails, says why and stays.</summary>
    public void SaveAndLoadSection(string sectionId)
    {
        if (!TrySave(SaveCurrentSection)) return;
        viewBeforeGroup = EditorBookmark.Of(this) ?? viewBeforeGroup;
        Load(Level!, sectionId);
    }

    /// <summary>Replaces the open section by a backup. Its last saved state and its present one are backed up first.</summary>
    public void OverrideSection(TreeNode<SerializedBlock> overrideBlock)
    {
        if (TrySave(() => ReplaceSavedSection(overrideBlock))) Reload();
    }

    /// <summary>Asks whether to save, to go on without saving, or to stay. If saving fails, the author stays too.</summary>
    private async Task AskToSave(Action action, Action? stayed)
    {
        var shouldSave = await DialogUiManager.Instance.BuilderYesNoCancelAsync(
            GoogleIcons.save, "Unsave Changes", "Your level has unsaved changes. Do you want to save the level now ?",
            callback: AddTooltips);
        if (!IsAlive) return;

        // The "no" button discards the changes, but is easily mistaken for "cancel", so they are backed up first.
        if (shouldSave is false) backup.BackUpNow();

        var mayLeave = shouldSave is false;
        if (shouldSave is true) SaveLevel(callback: () => mayLeave = true);
        if (mayLeave) action();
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

    /// <summary>
    /// Backs up what was saved last, since blocks may have been deleted after that. A file that can't be read is renamed and kept, because
    /// its author may still be able to repair it.
    /// </summary>
    private void BackUpSavedSection()
    {
        if (CurrentBlockGroup?.Block is not { } saved) SafeFile.SetAside(Path.Combine(Level!.Path!, "block.json"));
        else if (!IsLoaded || saved != CurrentSnapshot()) backup.SaveIfNew(saved);
    }

    /// <summary>Saves the blocks of the open section, and then the level's own record.</summary>
    private void SaveSectionAndRecord()
    {
        SaveCurrentSection();
        RefreshRecords();

        // Global groups can also be edited from a read-only level, whose record can't be saved.
        if (IsRoot || Level!.Writable)
        {
            Level!.Version = Application.Version;
            DataLayer.LevelManager.Save(Level, refresh: true);
        }

        cachedGroup = CurrentBlockGroup!.Block;
    }

    /// <summary>Runs an action that saves something. If it fails, tells the author why and returns false.</summary>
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

    /// <summary>Returns null if the level has a start for every player.</summary>
    private static string? FindStartError()
    {
        var starts = SceneManager.FindAllByTag(Tags.StartCheckpoint);
        if (starts.Count == 0) return "Level does not contain start component";

        var players = starts.SelectMany(start => start.GetComponents<StartCheckpoint>()).SelectMany(start => start.StartingPlayers);
        var hasAllPlayers = players.Distinct().Count() == Player.Defaults.Count;
        return hasAllPlayers ? null : "Level does not contain start blocks for all players";
    }
}
