/*
 * Checks when routines and delayed actions go on: at once, in a later frame, after game time or
 * real time, or not at all because their owner became inactive. The cases start waits on a shared
 * owner component, play frames on the host, and count which actions have run. The last one covers
 * the way back from a background thread.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Scene;

public sealed class RoutineTests : IDisposable
{
    private readonly HeadlessHost host = new();
    /// <summary>
    /// Field initializers run from top to bottom, so the host exists before this object is created.
    /// </summary>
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
        // The two runs add up to 0.12 s, past the wait of 0.1 s that 0.08 s alone didn't reach.
        host.Step(0.04f);
        Assert.Equal(3, steps);
    }

    [Fact]
    public void Only_waits_in_game_time_pause_with_the_game()
    {
        var (game, real) = (false, false);
        Clock.Scale = 0;
        owner.After(Wait.Seconds(0.1f), () => game = true);
        owner.After(Wait.RealSeconds(0.1f), () => real = true);
        host.Step(1);
        Assert.True(real && !game);
        // The wait in game time was only held, not dropped, so it ends once the clock runs again.
        Clock.Scale = 1;
        host.Step(0.2f);
        Assert.True(game);
    }

    [Fact]
    public void A_wait_of_0_seconds_ends_in_the_next_frame()
    {
        var isOver = false;
        owner.After(Wait.RealSeconds(0), () => isOver = true);
        Assert.False(isOver);
        host.Step();
        Assert.True(isOver);
    }

    [Fact]
    public void Waits_end_with_an_inactive_object_not_with_a_disabled_component()
    {
        var ofInactiveObject = 0;
        var ofDisabledComponent = 0;
        var withoutOwner = 0;
        var other = new SceneObject("other").AddComponent<Owner>();
        owner.After(Wait.Seconds(0.1f), () => ofInactiveObject++);
        other.After(Wait.Seconds(0.1f), () => ofDisabledComponent++);
        Routines.After(null, Wait.Seconds(0.1f), () => withoutOwner++);
        owner.SceneObject.Active = false;
        // No frame passes while the object is inactive. Switching it off is enough to drop the
        // wait, and switching it on doesn't bring it back.
        owner.SceneObject.Active = true;
        other.Enabled = false;
        host.Step(1);
        Assert.Equal((0, 1, 1), (ofInactiveObject, ofDisabledComponent, withoutOwner));
    }

    [Fact]
    public async Task Code_continues_on_the_main_thread_after_background_work()
    {
        var main = Environment.CurrentManagedThreadId;
        var continuedOn = -1;
        async Task Work()
        {
            await Background.Run(() => { });
            continuedOn = Environment.CurrentManagedThreadId;
        }

        var work = Work();
        host.Step();
        // Checked before the task is awaited, so the continuation must have run within the step,
        // on the thread that played it.
        Assert.Equal(main, continuedOn);
        await work;
    }
}
