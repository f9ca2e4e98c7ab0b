/*
 * Checks tweens that turn or lift a transform, run on a headless host whose time moves on with
 * Step. One test lets an endless pair of half turns run for many loops, the other changes the
 * object while its tween runs and then destroys it.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Tweens;
using Xunit;

namespace Rollendra.Engine.Tests.Tweens;

public sealed class PoseTweenTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    [Theory]
    [InlineData(-180, 1)]
    [InlineData(180, -1)]
    public void Half_a_turn_follows_its_sign_and_loops_do_not_drift(float degrees, float heightOnTheWay)
    {
        var arm = new SceneObject("arm").Transform;
        // The arm points along x at first. A turn about its own x axis swings it over the top or
        // underneath, depending on the sign.
        arm.LocalEulerAngles = new Vector3(0, 90, 0);
        Tween.Sequence()
            .Append(arm.TweenTurn(new Vector3(degrees, 0, 0), 1).Eased(Ease.Linear))
            .Append(arm.TweenTurn(new Vector3(-degrees, 0, 0), 1).Eased(Ease.Linear))
            .Loops(-1)
            .On(TweenClock.Physics);

        // Each half turn takes 1 s.
        host.Step(100.5f);
        Assert.Equal(heightOnTheWay, arm.Forward.y, 0.01f);
        host.Step(0.5f);
        Assert.Equal(-1, arm.Forward.x, 0.01f);
    }

    [Fact]
    public void A_height_tween_keeps_the_other_axes_and_ends_with_its_object()
    {
        var lift = new SceneObject("lift").Transform;
        var tween = lift.TweenLocalHeight(4, 2).Eased(Ease.Linear);
        // The position changes after the tween was made. The tween may write the height only, or x
        // would fall back to 0.
        lift.LocalPosition = new Vector3(3, 0, 0);
        host.Step(1);
        Assert.Equal(3, lift.Position.x);
        Assert.Equal(2, lift.Position.y, 0.1f);
        EngineObject.DestroyNow(lift.SceneObject);
        host.Step(0.1f);
        Assert.False(tween.IsAlive);
    }
}
