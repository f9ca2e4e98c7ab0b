using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Tells that the game couldn't start, and offers the last resort: to delete all that it has stored.</summary>
public static class SetupFailurePrompt
{
    public static Dialog Show(string sentence, Context data)
    {
        var dialog = View<Dialog>().Named("Dialog error");
        dialog.TitleIcon = GoogleIcons.error;
        dialog.TitleLabel = "ERROR";
        dialog.Message = $"{sentence}\n\nYou might need to delete all local app data.".ToUpperInvariant();
        dialog.Width = 1200;
        dialog.AddAction(GoogleIcons.delete, "CLEAR ALL DATA", Color.Rgb(0xEE0000), Color.White, () => AskAndClear(data).Forget());
        return dialog;
    }

    private static async Task AskAndClear(Context data)
    {
        if (await DialogUiManager.Instance.WarningYesNoCancelAsync("Are you sure you want to clear all user data.") != true) return;
        DialogUiManager.CheckError("clear all data", () =>
        {
            data.DeleteAllUserData();
            Application.Quit();
        });
    }
}
