using Rollendra.Game.Blocks;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Editor;

/// <summary>Asks for confirmation before the editor deletes files. Backups can't restore them.</summary>
public static class DeleteQuestion
{
    /// <param name="what">What is deleted, as part of a sentence: "the level".</param>
    public static void Ask(string what, Action delete) => DialogUiManager.Instance.Show(
        GoogleIcons.delete, "WARNING", $"This action permanently deletes {what}".ToUpperInvariant(),
        yes: () => Toasts.LogError("Cannot delete", delete), cancel: static () => { },
        yesIcon: GoogleIcons.check, noIcon: GoogleIcons.clear).IsDangerous = true;

    public static void Ask(BlockGroup definition, Action delete) => Ask(
        definition switch
        {
            { IsGroup: false } => "the block from the palette",
            { BlockSourceType: BlockSourceType.Global } => "the group. It will be missing in every level that uses it",
            _ => "the group. It will be missing wherever it was placed",
        },
        delete);
}
