/*
 * Sets up a headless game with one marble resting on a floor, for tests that steer it and step the
 * host by hand. The constructor redirects the data folder first, then registers the templates,
 * starts the host and adds the context before it creates the marble. Tests then set the direction
 * or the body's values and advance the host. Dispose has to run, because it restores the data
 * folder that was in use before.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Templates;
using Rollendra.Game.Tests.Core;

namespace Rollendra.Game.Tests.Objects;

/// <summary>The game's own marble on a wide level floor, played without a window.</summary>
internal sealed class BallRun : IDisposable
{
    public const float Radius = 0.41f;

    private readonly TemporaryFolder temp = new();
    private readonly string dataBefore = Application.DataFolder;

    public BallRun(bool realistic = false)
    {
        Application.UseDataFolder(temp.Path);
        AllTemplates.Register();
        Host = new HeadlessHost();

        // The context reads loadAsync when it wakes up.
        using (Waking.DeferAwake()) new SceneObject("Context").AddComponent<Context>().loadAsync = false;
        Context.Settings.RealisticHandling = realistic;
        // A box 1 unit high around -0.5 has its top at 0, so a marble with its centre at Radius
        // just touches it.
        AddFloor(new Vector3(0, -0.5f, 0), new Vector3(2000, 1, 2000));
        Ball = AddBall(new Vector3(0, Radius, 0));
        Host.Step(0.2f);
    }

    public HeadlessHost Host { get; }
    public Ball Ball { get; }
    public Rigidbody Body => Ball.GetComponent<Rigidbody>()!;

    public static BoxCollider AddFloor(Vector3 center, Vector3 size)
    {
        var floor = new SceneObject("Floor").AddComponent<BoxCollider>();
        floor.Transform.Position = center;
        floor.Size = size;
        return floor;
    }

    public static Ball AddBall(Vector3 position)
    {
        var ball = TemplateRegistry.Create("Entities/Actor/Ball");
        ball.Transform.Position = position;
        return ball.GetComponent<Ball>()!;
    }

    /// <summary>Steers until the condition holds, and returns the seconds that it took.</summary>
    public float SteerUntil(Vector3 direction, Func<bool> condition, float most = 10)
    {
        // The direction stays set after the return. A condition that already holds gives 0, one
        // that never holds gives at least the limit.
        Ball.Direction = direction;
        var time = 0f;
        for (; time < most && !condition(); time += Clock.StepLength) Host.Step();
        return time;
    }

    public void Dispose()
    {
        Host.Dispose();
        Application.UseDataFolder(dataBefore);
        temp.Dispose();
    }
}
