using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Scripting;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Scenes;

/// <summary>The script editor.</summary>
public static class ScriptingScene
{
    public const string Name = LevelLoader.ScriptingScene;

    public static void Build()
    {
        UiTheme.Editor.UseInScene();
        Widgets.View<Toasts>();
        var editor = Widgets.View<GraphEditor>();
        var quit = new SceneObject("Quit").AddComponent<InterruptQuit>();
        quit.Edited = "script";
        quit.IsUnsaved = () => editor.IsUnsavedChanges();
    }
}
