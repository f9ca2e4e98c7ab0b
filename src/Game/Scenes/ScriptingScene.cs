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

        // Creates the toasts. Other code finds them through Toasts.Instance.
        Widgets.View<Toasts>();
        var editor = Widgets.View<GraphEditor>();

        // Asks for confirmation before the game quits with unsaved changes. The question contains the word "script".
        var quit = new SceneObject("Quit").AddComponent<InterruptQuit>();
        quit.DocumentType = "script";
        quit.IsUnsaved = () => editor.IsUnsavedChanges();
    }
}
