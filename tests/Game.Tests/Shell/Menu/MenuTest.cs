using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Shell.Menu;

/// <summary>For tests that click through the real menu. The data folder is filled first, then the game is started.</summary>
public abstract class MenuTest : IDisposable
{
    private GameRun? run;

    protected TemporaryFolder Data { get; } = new();

    protected HeadlessHost Host => run!.Host;

    private protected User User { get; private set; } = null!;

    protected static CampaignProgressManager Colors => Context.Instance.GameProgressManager.For("Colors");

    protected static string Breadcrumbs => string.Join(" / ", NavigationManager.Instance.Chunks.Value).ToUpperInvariant();

    protected static List<LevelCard> Cards => SceneManager.FindAll<LevelCard>();

    protected static List<string> Unlocked =>
        [.. Cards.Where(card => card.LockState == LevelCard.State.Unlocked).Select(card => card.Name)];

    protected static LevelCard Card(string title) => Cards.Single(card => card.Name == title);

    protected void Start(string scene, params string[] switches)
    {
        run?.Dispose();
        run = new GameRun(Data.Path, switches);
        Subsystems.Register();
        User = new User(Host);
        Assert.True(run.RunTo(scene));
        Await(scene);
    }

    protected void StartInMenu() => Start(MenuScene.Name, "--scene", MenuScene.Name);

    /// <summary>Until the scene is there and the loading screen has gone.</summary>
    protected void Await(string scene) => Assert.True(Host.StepUntil(
        () => SceneManager.Active.Name == scene && !LevelLoader.Instance.Animation.Background.SceneObject.ActiveInHierarchy, 10));

    protected void Click(params string[] texts)
    {
        foreach (var text in texts) User.Click(text);
    }

    /// <summary>Loads the menu anew, as after a race that was started on that page.</summary>
    protected void ComeBackTo(string? path)
    {
        LevelSession.MenuPath = path;
        LevelLoader.Instance.LoadMenu();
        Await(MenuScene.Name);
    }

    /// <summary>Stores that each level was won in 13.25 seconds, with 20.5 seconds left for the next one.</summary>
    protected static void Win(params string[] levels)
    {
        foreach (var level in levels) Colors.SetLevelTime(Colors.GetLevel(level)!, 13.25f, 20.5f);
    }

    /// <summary>Writes JSON in which single quotes stand for double ones.</summary>
    protected void Write(string path, string json) => Data.WithFiles($"{path}={json.Replace('\'', '"')}");

    public void Dispose()
    {
        run?.Dispose();
        Data.Dispose();
        GC.SuppressFinalize(this);
    }
}
