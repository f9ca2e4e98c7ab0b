using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Input;

/// <summary>The commands on the options page that change the player's data. Each asks first.</summary>
public static class DataCommands
{
    public const string ClearQuestion =
        "Are you sure you want to clear all user data.\nYour own and downloaded levels are deleted too.";

    private static DialogUiManager Dialogs => DialogUiManager.Instance;

    public static async Task Unlock() =>
        AchievementManager.Instance.UnlockCode(await Dialogs.TextAsync(GoogleIcons.lock_open, "unlock", ""));

    public static Task DeleteProgress() =>
        Reset("delete progress", "are you sure you want to delete all progress?", Context.Instance.GameProgressManager.Clear);

    public static Task ClearAllData() => Reset("clear all data", ClearQuestion, static () =>
    {
        Context.Instance.Clear();
        Context.Instance.GameProgressManager.Clear();
    });

    /// <summary>Deletes data if the user agrees, and restarts the game as on its first start. Errors are shown in a dialog.</summary>
    private static async Task Reset(string title, string question, Action deleteData)
    {
        var isConfirmed = await Dialogs.Delete(title, question);
        if (!isConfirmed) return;

        DialogUiManager.CheckError(title, () =>
        {
            deleteData();

            // Otherwise the menu would still know the deleted progress.
            MainMenu.clonedProgress = null;
            LevelSession.Forget();
            BootstrapGame.FirstLoad();
        });
    }
}
