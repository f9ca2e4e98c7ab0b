using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Templates;
using Rollendra.Game.Tests.Shell;

namespace Rollendra.Game.Tests.Play;

/// <summary>A race in a whole level without a window, from the loading screen to the finish.</summary>
internal sealed class LevelRun : IDisposable
{
    private const float LongestStart = 20;
    private readonly GameRun run;

    /// <param name="level">"CAMPAIGN/LEVEL", found in the data folder or among the game's own.</param>
    public LevelRun(string dataFolder, string level, params string[] switches)
    {
        run = new GameRun(dataFolder, ["--level", level, .. switches]);
        AllTemplates.Register();
        AllScenes.Register();
        if (!run.RunTo(LevelScene.Name) || !Host.StepUntil(() => Race is { Players: [{ Controllable: true }, ..] }, LongestStart))
            throw new InvalidOperationException($"The race in [{level}] did not begin.");
    }

    public HeadlessHost Host => run.Host;
    public RaceManager Race => (RaceManager)GameManager.Instance?.GameplayManager!;
    public GameEntity Ball => Race.Players[0];

    /// <summary>A block of the level by its name.</summary>
    public Transform Find(string name) =>
        GameManager.Instance!.LevelRoot!.GetComponentsInChildren<Transform>().First(block => block.SceneObject.Name == name);

    /// <summary>Lets a pilot roll the first ball home.</summary>
    /// <returns>The time on the clock, or none when it did not arrive in time.</returns>
    public float? Finish(float mostSeconds, IEnumerable<Vector2> points, params Pilot.Stop[] stops)
    {
        Pilot.Take(Ball, points, stops);
        return Host.StepUntil(() => Race.FinishedBalls.Count > 0, mostSeconds) ? Race.FinishedBalls[Ball] : null;
    }

    public void Dispose() => run.Dispose();
}
