using Rollendra.Game.Dialogs;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Lets a button open the script editor on the scripts of the open level.</summary>
public static class EditScripts
{
    public static OldButton Attach(OldButton button)
    {
        button.SceneObject.Active = SceneManager.Exists(LevelLoader.ScriptingScene);
        return button.Does(() => Toasts.LogError("Cannot open scripts", Open));
    }

    private static void Open()
    {
        var builder = BuilderManager.Instance;
        var folder = Utils.CreateDir(builder.Level!.Path!, "scripts").FullName;
        builder.WarnSave(() => LevelLoader.Instance.LoadVisualScripting(folder, scriptName: null));
    }
}
