using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Rollendra.Game.Tests.Race;

namespace Rollendra.Game.Tests.Shell;

/// <summary>For tests of what lies behind the pause key: a race in the yard has just been paused.</summary>
public abstract class PausedLevelTest : IDisposable
{
    protected PausedLevelTest()
    {
        Run = new LevelRun(Data.Path, Yard.Level);
        User = new User(Host);
        User.Press(KeyCode.Escape);
    }

    protected TemporaryFolder Data { get; } = new TemporaryFolder().WithYard(Yard.Start, Yard.Finish);

    private protected LevelRun Run { get; }

    private protected User User { get; }

    protected HeadlessHost Host => Run.Host;

    /// <summary>The settings as the next start of the game would read them.</summary>
    protected AppSetttings Saved
    {
        get
        {
            var file = new FileJsonLayer { Path = Data["Settings/App.json"] };
            var stored = new Data<AppSetttings>(file, static () => new(), asyncSave: false);
            stored.Load();
            return stored.Value;
        }
    }

    /// <summary>Waits for a level that something else has asked for.</summary>
    protected void AwaitAnotherLevel(GameManager? before)
    {
        Host.StepUntil(() => !ReferenceEquals(GameManager.Instance, before), 3);
        Run.AwaitLevel();
    }

    public void Dispose()
    {
        Run.Dispose();
        Data.Dispose();
        GC.SuppressFinalize(this);
    }
}
