using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Editor;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Tests.Editor;

/// <summary>A simulated author in the level editor, with a new level open.</summary>
public abstract class PanelTest : IDisposable
{
    protected PanelTest() => User = new User(Editor.Host);

    private protected EditorRun Editor { get; } = new();

    private protected User User { get; }

    protected BuilderManager Builder => Editor.Builder;

    public void Dispose()
    {
        Editor.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>Finds a button by its object's name, because many buttons show only a glyph.</summary>
    protected static OldButton? FindButton(string name) =>
        SceneManager.FindAll<OldButton>().Find(button => button.Running && button.Name == name);

    protected void Press(string name) => User.Click(FindButton(name)!);

    protected void CancelSaveQuestion() => User.Click(GoogleIcons.remove);

    /// <summary>Opens the editor again, with the settings as they are stored.</summary>
    protected void Restart()
    {
        var before = BuilderUi.Instance;
        Builder.DataLayer.SettingsDataManager.Load();
        LevelLoader.Instance.LoadEditor();
        Editor.Host.StepUntil(() => !before.IsAlive, 10);
        Editor.Host.Step(1);
    }
}
