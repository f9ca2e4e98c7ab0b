using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Rollendra.Game.Data;
using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Tests.Shell;

/// <summary>
/// One run of the program without a window, from its first scene on. Its level scene stays empty unless a test then calls
/// <see cref="Subsystems.Register"/>.
/// </summary>
internal sealed class GameRun : IDisposable
{
    private readonly string dataBefore = Application.DataFolder;
    private readonly List<string> steps = [];

    public GameRun(string dataFolder, params string[] switches)
    {
        Application.UseDataFolder(dataFolder);
        StartOptions.Current = StartOptions.Read(switches);
        Host = new HeadlessHost();
        Subsystems.Register();
        SceneManager.Register("Level", () => { });
    }

    public HeadlessHost Host { get; }

    /// <summary>Whether the game treats its player as a beginner, with a question about the controls and with hints.</summary>
    public bool ShowsGuidance { get; init; }

    /// <summary>What the loading screen said, in order.</summary>
    public IReadOnlyList<string> LoadingTexts => steps;

    /// <summary>Starts the program, and waits for a scene. Returns false if it doesn't open.</summary>
    public bool RunTo(string scene, string from = StartScene.Name)
    {
        if (!ShowsGuidance) GameSetup.WhenLoaded(static setup => setup.OnGameSetup += SwitchGuidanceOff);
        SceneManager.Load(from);
        return Host.StepUntil(() =>
        {
            if (SceneManager.Find<LoadingAnimation>()?.LoadingInfo.Text is { } text && text != steps.LastOrDefault()) steps.Add(text);
            return SceneManager.Active.Name == scene;
        }, 20);
    }

    private static void SwitchGuidanceOff()
    {
        Context.Settings.ShowInputHelp = false;
        Context.Settings.HintsEnabled = false;
    }

    public void Dispose()
    {
        Host.Dispose();
        StartOptions.Current = new();
        Application.UseDataFolder(dataBefore);
        Subsystems.Register();
    }
}
