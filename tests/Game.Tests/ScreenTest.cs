using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Shell;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests;

/// <summary>For tests of widgets and dialogs: the game is set up, and stands in an empty scene with toasts and one page.</summary>
public abstract class ScreenTest : IDisposable
{
    private readonly GameRun run;

    protected ScreenTest()
    {
        run = new GameRun(Data.Path, "--scene", "Empty");
        SceneManager.Register("Empty", static () => Widgets.View<Toasts>());
        run.RunTo("Empty");
        Host.Step(1);
        User = new User(Host);
        Page = Widgets.Area().OnLayer(UiLayer.Page).Add(Widgets.Column().At(Corner.TopLeft, Space.Page, Space.Page, 800, 1200));
    }

    /// <summary>The game's data folder.</summary>
    protected TemporaryFolder Data { get; } = new();

    protected HeadlessHost Host => run.Host;

    private protected User User { get; }

    /// <summary>What is added to it is on the screen.</summary>
    protected ColumnLayout Page { get; }

    protected static DialogUiManager Dialogs => DialogUiManager.Instance;

    /// <summary>Fails when the dialog has not been answered.</summary>
    protected T AwaitAnswer<T>(Task<T> question)
    {
        Assert.True(Host.StepUntil(() => question.IsCompleted, 1), "The question is still open.");
        return question.GetAwaiter().GetResult();
    }

    public virtual void Dispose()
    {
        run.Dispose();
        Data.Dispose();
        GC.SuppressFinalize(this);
    }
}
