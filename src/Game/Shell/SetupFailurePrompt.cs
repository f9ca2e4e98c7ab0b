using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The error dialog for a failed start. If damaged data may be the cause, it offers to delete all data.</summary>
public static class SetupFailurePrompt
{
    public static Dialog Show(string sentence, Exception error, Context data, Action tryAgain)
    {
        // An UnauthorizedAccessException names the file, but its inner exception doesn't.
        var cause = error is UnauthorizedAccessException ? error : error.GetBaseException();

        // Deleting data doesn't help against a full or write-protected disk. An EndOfStreamException means that a file is damaged.
        var isDiskError = cause is UnauthorizedAccessException or (IOException and not EndOfStreamException);
        var deletingMayHelp = !isDiskError;

        // "Try again" loads the data again, so it can't help if the error occurred after loading. The logs are set when loading ends.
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

        // CheckError runs the action, and shows a dialog if it throws.
        DialogUiManager.CheckError("clear all data", () =>
        {
            data.DeleteAllUserData();
            Application.Quit();
        });
    }
}
