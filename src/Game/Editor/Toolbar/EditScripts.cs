using Rollendra.Game.Blocks;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Makes a button open the scripts of the open level or group in the script editor.</summary>
public static class EditScripts
{
    public static OldButton Attach(OldButton button) =>
        button.WhenClicked(() => Open(BuilderManager.Instance.ResourceManager, scriptName: null));

    public static void Open(ResourceManager resources, string? scriptName) =>
        BuilderManager.Instance.WarnSave(() => Toasts.LogError("Cannot open scripts", () =>
        {
            var folder = Utils.CreateDir(resources.Path, "scripts").FullName;
            EditorBookmark.Remember(BuilderManager.Instance);
            LevelLoader.Instance.LoadVisualScripting(folder, scriptName);
        }));
}
