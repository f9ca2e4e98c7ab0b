using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Tells why the game couldn't start. If stored data may be the reason, it offers to delete all of it as a last resort.</summary>
public static class SetupFailurePrompt
{
    /// <summary>Tells the user why the game couldn't start, and offers what may help.</summary>
    public static Dialog Show(string sentence, Exception error, Context data, Action tryAgain)
    {
        // If access was denied, only the outer exception names the file.
        var cause = error is UnauthorizedAccessException ? error : error.GetBaseException();

        // A file that ends too early is damaged. Any other error in reading or writing is the disk's fault, not that of the data.
        var isDiskToBlame = cause is UnauthorizedAccessException or (IOException and not EndOfStreamException);
        var deletingMayHelp = !isDiskToBlame;
        var isLoaded = data.Logs != null;
        var reason = SafeFile.IsDiskFull(cause) ? "The disk is full. Make some room on it and try again." : cause.Message;
        const string lastResort = "If it fails again and again, you might need to delete all local app data. "
            + "This deletes the levels you built, too.";

        var dialog = View<Dialog>().Named("Dialog error");
        dialog.TitleIcon = GoogleIcons.error;
        dialog.TitleLabel = "ERROR";
        dialog.Message = string.Join("\n\n", deletingMayHelp ? [sentence, reason, lastResort] : [sentence, reason]).ToUpperInvariant();
        dialog.Width = 1200;
        if (!isLoaded) dialog.AddAction(GoogleIcons.refresh, "TRY AGAIN", ButtonLook.Confirm, dialog.Closing(tryAgain));
        dialog.AddAction(GoogleIcons.exit_to_app, "QUIT", ButtonLook.Neutral, Application.Quit);
        if (deletingMayHelp)
            dialog.AddAction(GoogleIcons.delete, "CLEAR ALL DATA", Color.Rgb(0xEE0000), Color.White, () => AskAndClear(data).Forget());
        return dialog;
    }

    private static async Task AskAndClear(Context data)
    {
        if (await DialogUiManager.Instance.WarningYesNoCancelAsync(DataCommands.ClearQuestion) != true) return;
        DialogUiManager.CheckError("clear all data", () =>
        {
            data.DeleteAllUserData();
            Application.Quit();
        });
    }
}
