using Rollendra.Game.Dialogs;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Lets a button open the script editor on the scripts of the open level.</summary>
public static class EditScripts
{
    public static OldButton Attach(OldButton button) => button.Does(() => Toasts.LogError("Cannot open scripts", OpenFolder));

    public static void Open(string folder, string? scriptName) => BuilderManager.Instance.WarnSave(() =>
    {
        EditorBookmark.Leave(BuilderManager.Instance);
        LevelLoader.Instance.LoadVisualScripting(folder, scriptName);
    });

    private static void OpenFolder()
    {
        var folder = Utils.CreateDir(BuilderManager.Instance.Level!.Path!, "scripts").FullName;
        Open(folder, scriptName: null);
    }
}
