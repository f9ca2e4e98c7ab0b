/*
 * Checks the timing of tweens and sequences: order, direction, loops, parts without length,
 * owners, clocks and eases. Most tests build a tween with TweenTo, which moves the shared value
 * evenly, advance the headless host by some seconds and compare the value with the one expected at
 * that time. Callbacks fill lists or counters that show what ran and how often.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Tweens;
using Xunit;

namespace Rollendra.Engine.Tests.Tweens;

public sealed class TweenTests : IDisposable
{
    private readonly HeadlessHost host = new();
    /// <summary>
    /// Tweens read their start from here and write their progress back, so tweens in a row continue
    /// where the one before ended.
    /// </summary>
    private float value;

    public void Dispose() => host.Dispose();

    /// <summary>Changes <see cref="value"/> evenly. At first it is 0.</summary>
    private Tween TweenTo(float end, float seconds) => Tween.To(() => value, v => value = v, end, seconds).Eased(Ease.Linear);

    [Fact]
    public void A_sequence_plays_its_parts_in_order()
    {
        var calls = new List<string>();
        Tween.Sequence()
            .Append(TweenTo(10, 1))
            .AppendCall(() => calls.Add("top"))
            .AppendInterval(0.5f)
            .Append(TweenTo(0, 1))
            .OnComplete(() => calls.Add("end"));
        host.Step(0.5f);
        Assert.Equal(5, value, 0.25f);
        Assert.Empty(calls);
        // At 1.2 s the first part and the call at 1 s are over, and the interval lasts until 1.5
        // s. The whole sequence takes 2.5 s.
        host.Step(0.7f);
        Assert.Equal(10, value, 0.001f);
        Assert.Equal(["top"], calls);
        host.Step(2);
        Assert.Equal(0, value, 0.001f);
        Assert.Equal(["top", "end"], calls);
    }

    [Fact]
    public void A_kept_tween_can_be_reversed_and_skipped_without_callbacks()
    {
        var calls = 0;
        // Keep allows the tween to be played again after it has reached one of its ends.
        var tween = Tween.Sequence().Append(TweenTo(10, 1)).AppendCall(() => calls++).Keep().Paused();

        // Goes up to about 5, and half of the way back.
        tween.PlayForward();
        host.Step(0.5f);
        tween.PlayBackwards();
        host.Step(0.25f);
        Assert.InRange(value, 2, 3.2f);
        host.Step(1);
        Assert.Equal(0, value, 0.001f);

        // Jumps to the end and back to the start.
        tween.Complete();
        // The call sits at the very end of the sequence. Jumping there sets the value but skips
        // the call, while playing through it below counts once.
        Assert.Equal((10, 0), (value, calls));
        tween.Rewind();
        Assert.Equal(0, value);

        tween.PlayForward();
        host.Step(1.1f);
        Assert.Equal((10, 1), (value, calls));
    }

    [Theory]
    [InlineData(TweenLoop.Restart, 1.5f, 5)]
    [InlineData(TweenLoop.Yoyo, 1.25f, 7.5f)]
    [InlineData(TweenLoop.Yoyo, 2.25f, 2.5f)]
    [InlineData(TweenLoop.Yoyo, 9, 10)]
    public void Loops_restart_or_go_there_and_back(TweenLoop loop, float seconds, float expected)
    {
        // Yoyo runs every second pass backwards. At 1.25 s it is a quarter of the way down, at
        // 7.5, and at 2.25 s a quarter of the way up again, at 2.5. After three passes it rests at
        // 10.
        TweenTo(10, 1).Loops(3, loop);
        host.Step(seconds);
        Assert.Equal(expected, value, 0.25f);
    }

    [Fact]
    public void A_looping_sequence_always_starts_with_the_same_value()
    {
        // Each pass goes from 2 to 10 to 4. If a later pass started from the 4 that the last one
        // left, the value at 3.25 s would be 7 instead of 6.
        value = 2;
        var passes = 0;
        Tween.Sequence().Append(TweenTo(10, 0.5f)).Append(TweenTo(4, 0.5f)).Loops(-1).OnStep(() => passes++);
        host.Step(3.25f);
        Assert.Equal(3, passes);
        Assert.Equal(6, value, 0.4f); // halfway from 2 to 10
    }

    [Fact]
    public void Tweens_without_length_in_a_sequence_are_undone_and_repeated()
    {
        var tween = Tween.Sequence().Append(TweenTo(5, 0)).AppendInterval(0.1f).Append(TweenTo(10, 0)).AppendInterval(0.1f).Keep().Paused();
        // The second round shows that playing backwards and rewinding leave the start values of
        // both jumps intact. Going forwards, the value is 5 during the first interval and 10 from
        // 0.1 s on.
        for (var i = 0; i < 2; i++)
        {
            tween.PlayForward();
            host.Step(0.05f);
            Assert.Equal(5, value);
            host.Step(0.25f);
            Assert.Equal(10, value);
            tween.PlayBackwards();
            host.Step(0.3f);
            Assert.Equal(0, value);
            tween.Rewind();
            Assert.Equal(0, value);
        }
    }

    [Fact]
    public void An_endless_tween_without_length_runs_once_a_frame()
    {
        var passes = 0;
        TweenTo(1, 0).Loops(-1).OnStep(() => passes++);
        // This sequence takes no time either. Without a limit per frame, the step would loop in it
        // and not return. A frame lasts 0.02 s, so 0.2 s give ten passes.
        Tween.Sequence().AppendCall(() => { }).Loops(-1);
        host.Step(0.2f);
        Assert.Equal(10, passes);
    }

    [Fact]
    public void A_tween_stops_with_its_owner_and_its_task_completes_at_the_end()
    {
        var owner = new SceneObject("owner");
        TweenTo(10, 1).OwnedBy(owner);
        host.Step(0.5f);
        EngineObject.DestroyNow(owner);
        var lastValue = value;
        host.Step(1);
        Assert.Equal(lastValue, value);

        // The value still stands near 5, where the destroyed owner left it, and now runs down to 0
        // in 0.5 s. The task is checked shortly before and after that.
        var finished = TweenTo(0, 0.5f).Finished;
        host.Step(0.4f);
        Assert.False(finished.IsCompleted);
        host.Step(0.2f);
        Assert.True(finished.IsCompleted);
    }

    [Fact]
    public void A_finished_tween_that_nobody_holds_is_garbage_collected()
    {
        // The tween is made in a function of its own so that no variable of the test refers to it.
        // Only the weak reference is left, which doesn't keep it alive.
        WeakReference Make() => new(TweenTo(10, 0.1f).Keep());
        var tween = Make();
        host.Step(0.2f);
        GC.Collect();
        Assert.False(tween.IsAlive);
    }

    [Fact]
    public void Each_tween_follows_its_own_clock()
    {
        var real = 0f;
        // Game time stands still, so the tween on the default clock mustn't move while the one on
        // the real clock does.
        Clock.Scale = 0;
        TweenTo(10, 1);
        Tween.Run(part => real = part, 1).Eased(Ease.Linear).On(TweenClock.Real);
        host.Step(0.5f);
        Assert.Equal(0, value);
        Assert.Equal(0.5f, real, 0.05f);
    }

    [Fact]
    public void Every_ease_goes_from_0_to_1()
    {
        // The loop covers each value of the enum, so a newly added ease is tested without a change
        // here.
        foreach (var ease in Enum.GetValues<Ease>())
        {
            Assert.Equal(0, ease.Evaluate(0), 0.001f);
            Assert.Equal(1, ease.Evaluate(1), 0.001f);
        }
    }
}
