using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Objects;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public class HitTests
{
    private readonly List<float> heard = [];

    private BallRun Run()
    {
        var run = new BallRun();
        run.Ball.GetComponent<BreakableBall>()!.OnContact += (_, power) => heard.Add(power);
        return run;
    }

    [Theory]
    [InlineData(0.3f, false, false, true)]
    [InlineData(0.7f, true, false, true)]
    [InlineData(1.5f, true, true, true)]
    [InlineData(3f, false, false, false)]
    public void A_drop_is_silent_heard_stunning_or_the_end(float height, bool isHeard, bool stuns, bool survives)
    {
        using var run = Run();
        var entity = run.Ball.GetComponent<GameEntity>()!;
        run.Body.Position += Vector3.Up * height;
        var stunned = false;
        run.Host.StepUntil(() => (stunned |= entity.HasEffect("dizzy")) && false, 1);
        Console.WriteLine($"{height}: {string.Join(" ", heard)}");
        Assert.Equal((isHeard, stuns, survives), (heard.Count > 0, stunned, entity.Alive));
        Assert.Equal(survives, run.Ball.SceneObject.Active);
        if (stuns) Assert.Equal(1, heard[0]);
    }
}
