using Rollendra.Engine.Maths;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public class HandlingTests
{
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Measure(bool realistic)
    {
        using var run = new BallRun(realistic);
        var body = run.Body;
        run.Ball.Direction = Vector3.Forward;
        run.Host.Step();
        Console.WriteLine($"realistic {realistic}: first step {body.Velocity.Length}");
        var t = run.TimeUntil(Vector3.Forward, () => body.Velocity.Length > 0.9f * 12);
        run.Host.Step(3);
        Console.WriteLine($"to 90% {t}; top {body.Velocity.Length}");
        var z = body.Position.z;
        var stop = run.TimeUntil(Vector3.Back, () => body.Velocity.z <= 0);
        var way = body.Position.z - z;
        var back = run.TimeUntil(Vector3.Back, () => body.Velocity.z <= -0.9f * 12);
        Console.WriteLine($"stop {stop} over {way}; back at 90% after {stop + back}");
        run.Host.Step(3);
        z = body.Position.z;
        var coast = run.TimeUntil(Vector3.Zero, () => body.Velocity.Length < 1, 20);
        Console.WriteLine($"coast to 1: {coast} over {z - body.Position.z}");
        body.Velocity = new Vector3(0, 0, 18);
        body.AngularVelocity = new Vector3(18 / 0.41f, 0, 0);
        for (var i = 0; i < 5; i++)
        {
            run.Host.Step(0.5f);
            Console.WriteLine($"arrow after {(i + 1) * 0.5f}: {body.Velocity.Length}");
        }
        body.Velocity = new Vector3(0, 0, 18);
        body.AngularVelocity = new Vector3(18 / 0.41f, 0, 0);
        run.Ball.Direction = Vector3.Forward;
        for (var i = 0; i < 5; i++)
        {
            run.Host.Step(0.5f);
            Console.WriteLine($"arrow, key held, after {(i + 1) * 0.5f}: {body.Velocity.Length}");
        }
    }
}
