using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Shell;

namespace Rollendra.Game.Tests.Play;

/// <summary>A race in a whole level without a window, from the loading screen to the finish.</summary>
internal sealed class LevelRun : IDisposable
{
    private const float LongestStart = 20;
    private readonly GameRun run;

    /// <summary>Loads a level and lets its countdown pass.</summary>
    /// <param name="level">"CAMPAIGN/LEVEL", found in the data folder or among the game's own.</param>
    public LevelRun(string dataFolder, string level, params string[] switches)
        : this(new GameRun(dataFolder, ["--level", level, .. switches])) =>
        AwaitStart();

    private LevelRun(GameRun run)
    {
        this.run = run;
        Subsystems.Register();
        if (!run.RunTo(LevelScene.Name)) throw new InvalidOperationException("No level was opened.");
        AwaitLevel();
    }

    /// <summary>Stops when the level is there and the countdown begins.</summary>
    public static LevelRun LoadUntilCountdown(string dataFolder, string level, params string[] switches) =>
        new(new GameRun(dataFolder, ["--level", level, .. switches]));

    /// <summary>Starts the game without naming a level, and stops when the level that it opens by itself is there.</summary>
    public static LevelRun FirstStart(string dataFolder) => new(new GameRun(dataFolder));

    /// <summary>Stops when the viewer shows the replay.</summary>
    public static LevelRun Watch(string dataFolder, string replayFile) => new(new GameRun(dataFolder, "--replay", replayFile));

    public HeadlessHost Host => run.Host;
    public RaceManager Race => (RaceManager)GameManager.Instance?.GameplayManager!;
    public GameEntity Ball => GameManager.Instance!.GameplayManager!.Players[0];

    /// <summary>A block of the level by its name.</summary>
    public Transform Find(string name) =>
        GameManager.Instance!.LevelRoot!.GetComponentsInChildren<Transform>().First(block => block.SceneObject.Name == name);

    public void AwaitStart()
    {
        if (!Host.StepUntil(() => Ball.Controllable, LongestStart)) throw new InvalidOperationException("The race did not begin.");
    }

    /// <summary>Plays the same level once more.</summary>
    public void Restart()
    {
        LevelLoader.Instance.ReloadScene();
        Host.Step(1);
        AwaitLevel();
        AwaitStart();
    }

    /// <summary>Waits for a level that something else has asked for.</summary>
    public void AwaitLevel()
    {
        if (!Host.StepUntil(() => GameManager.Instance is { Loaded: true }, LongestStart))
            throw new InvalidOperationException("The level did not load.");
    }

    /// <summary>Has a pilot steer the first ball to the finish.</summary>
    /// <returns>The time on the clock, or null if the ball didn't arrive in time.</returns>
    public float? RaceToFinish(float maxSeconds, IEnumerable<Vector2> points, params Pilot.Stop[] stops)
    {
        Pilot.Take(Ball, points, stops);
        return FinishTime(maxSeconds);
    }

    /// <summary>Has a simulated human player steer the first ball to the finish.</summary>
    public float? RaceToFinish(float maxSeconds, SimulatedPlayer.Skill skill, Lines lines, int seed)
    {
        SimulatedPlayer.Take(Ball, skill, lines, seed);
        return FinishTime(maxSeconds);
    }

    private float? FinishTime(float maxSeconds) =>
        Host.StepUntil(() => Race.FinishedBalls.Count > 0, maxSeconds) ? Race.FinishedBalls[Ball] : null;

    public void Dispose() => run.Dispose();
}
