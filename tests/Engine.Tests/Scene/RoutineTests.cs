using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Scene;

public sealed class RoutineTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly Owner owner = new SceneObject("owner").AddComponent<Owner>();

    public void Dispose() => host.Dispose();

    private sealed class Owner : Component;

    [Fact]
    public void A_routine_runs_to_its_first_wait_at_once()
    {
        var steps = 0;
        IEnumerator<Wait> Steps()
        {
            steps++;
            yield return Wait.NextFrame;
            steps++;
            yield return Wait.Seconds(0.1f);
            steps++;
        }

        owner.StartRoutine(Steps());
        Assert.Equal(1, steps);
        host.Step();
        Assert.Equal(2, steps);
        host.Step(0.08f);
        Assert.Equal(2, steps);
        host.Step(0.04f);
        Assert.Equal(3, steps);
    }

    [Fact]
    public void Game_time_stands_still_while_real_time_goes_on()
    {
        var (game, real) = (false, false);
        Clock.Scale = 0;
        owner.After(Wait.Seconds(0.1f), () => game = true);
        owner.After(Wait.RealSeconds(0.1f), () => real = true);
        host.Step(1);
        Assert.True(real && !game);
        Clock.Scale = 1;
        host.Step(0.2f);
        Assert.True(game);
    }

    [Fact]
    public void A_wait_of_nothing_ends_in_the_next_frame_not_in_this_one()
    {
        var isOver = false;
        owner.After(Wait.RealSeconds(0), () => isOver = true);
        Assert.False(isOver);
        host.Step();
        Assert.True(isOver);
    }

    [Fact]
    public void Switching_the_object_off_ends_its_waits_for_good_but_not_the_component_alone()
    {
        var lost = 0;
        var kept = 0;
        var withoutOwner = 0;
        var other = new SceneObject("other").AddComponent<Owner>();
        owner.After(Wait.Seconds(0.1f), () => lost++);
        other.After(Wait.Seconds(0.1f), () => kept++);
        Routines.After(null, Wait.Seconds(0.1f), () => withoutOwner++);
        owner.SceneObject.Active = false;
        owner.SceneObject.Active = true;
        other.Enabled = false;
        host.Step(1);
        Assert.Equal((0, 1, 1), (lost, kept, withoutOwner));
    }

    [Fact]
    public async Task Awaited_work_goes_on_on_the_main_thread()
    {
        var main = Environment.CurrentManagedThreadId;
        var cameBack = -1;
        async Task Work()
        {
            await Background.Run(() => { });
            cameBack = Environment.CurrentManagedThreadId;
        }

        var work = Work();
        host.Step();
        Assert.Equal(main, cameBack);
        await work;
    }
}
