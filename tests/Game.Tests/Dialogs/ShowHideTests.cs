/*
 * Checks animations that show and hide parts of the screen, stepping a headless host by fixed
 * times instead of waiting. The argument of Show and Hide chooses between playing the animation
 * and jumping to its end. One test watches a plain number, the others the scale of a popup and the
 * pivot of a button.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Dialogs;

public sealed class ShowHideTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly Canvas canvas = Canvas.Create("Canvas");
    private float shown;

    public void Dispose() => host.Dispose();

    [Fact]
    public void An_animation_can_turn_round_halfway_even_while_the_game_is_paused()
    {
        // Stops the game time, so whatever moves below runs independently of it.
        Clock.Scale = 0;
        var animation = new HideShowAnimation(Tween.To(() => shown, value => shown = value, 1, 1).Eased(Ease.Linear));
        // A new animation waits for Show: a whole second passes and the value is still 0.
        host.Step(1);
        Assert.Equal(0, shown);
        animation.Show(true);
        host.Step(0.4f);
        animation.Show(true); // changes nothing, because it is running already
        Assert.Equal(0.4f, shown, 0.03f);

        // Playing backwards takes as long as the animation has played forwards.
        animation.Hide(true);
        host.Step(0.2f);
        Assert.Equal(0.2f, shown, 0.03f);
        // Only about 0.2 seconds are left to play, so 0.3 reach the start, and the value is
        // exactly 0 without a tolerance.
        host.Step(0.3f);
        Assert.Equal(0, shown);

        // "False" skips the animation.
        animation.Show(false);
        Assert.Equal(1, shown);
        animation.Hide(false);
        Assert.Equal(0, shown);
        animation.Show(true);
        host.Step(1.1f);
        Assert.Equal(1, shown);
    }

    [Fact]
    public void A_popup_grows_from_nothing_to_its_own_size()
    {
        var shape = canvas.Add(Box(Color.White));
        // A scale other than 1 shows that the popup returns to the size it had before, not to a
        // fixed one.
        shape.Transform.LocalScale = new Vector3(2, 2, 2);
        var reveal = shape.SceneObject.AddComponent<PopupReveal>();
        reveal.background = shape;
        _ = reveal.Transition; // Hides the shape when it is read for the first time.
        Assert.Equal(Vector3.Zero, shape.Transform.LocalScale);

        reveal.Show(true);
        host.Step(0.4f);
        Assert.Equal(new Vector3(2, 2, 2), shape.Transform.LocalScale);
    }

    [Fact]
    public void A_side_button_slides_by_its_pivot()
    {
        var rect = canvas.Add(Area());
        rect.Pivot = new Vector2(2, 0.5f);
        var slide = rect.SceneObject.AddComponent<SideButtonAnimation>();
        // The target is the pivot when shown. The hidden one is the pivot that the rectangle had
        // before, here (2, 0.5).
        slide.pivotTarget = new Vector2(0, 0.5f);
        slide.Hide(false);
        Assert.Equal(new Vector2(2, 0.5f), rect.Pivot);
        slide.Show(false);
        Assert.Equal(new Vector2(0, 0.5f), rect.Pivot);
        slide.Hide(true);
        host.Step(1.1f);
        Assert.Equal(new Vector2(2, 0.5f), rect.Pivot);
    }
}
