using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Makes a button open the folder of the open level or group in the operating system's file manager.</summary>
public static class OpenResourceFolder
{
    public static OldButton Attach(OldButton button) => button.WhenClicked(Open);

    private static void Open()
    {
        // CurrentBlockGroup is null if the level couldn't be loaded. Open the level's folder then, so that the user can repair the file.
        var builder = BuilderManager.Instance;
        if ((builder.CurrentBlockGroup?.Path ?? builder.Level?.Path) is { } folder) Utils.OpenInExplorer(folder);
    }
}
