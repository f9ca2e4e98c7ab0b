using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Lets a button show the folder of the open level or block on the desktop.</summary>
public static class OpenResourceFolder
{
    public static OldButton Attach(OldButton button) => button.WhenClicked(Open);

    private static void Open()
    {
        // A level that could not be read has no definition, but then the author needs its folder most.
        var builder = BuilderManager.Instance;
        if ((builder.CurrentBlockGroup?.Path ?? builder.Level?.Path) is { } folder) Utils.OpenInExplorer(folder);
    }
}
