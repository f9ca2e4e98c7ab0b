using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Ui;

public sealed class ScrollTests : ScreenTest
{
    [Theory]
    [InlineData(0.02f, true)]
    [InlineData(0.3f, false)]
    public void A_list_glides_on_only_when_it_is_let_go_in_motion(float rest, bool glides)
    {
        var view = Page.Add(Scroll(Area().Sized(height: 9000))).Sized(600, 800);
        var from = User.Aim(view);
        User.MoveTo(from);
        Mouse.Press(MouseButton.Left);
        for (var step = 0; step < 6; step++) User.MoveTo(from + new Vector2(0, 20 * step));
        Host.Step(rest);

        var held = view.Offset.y;
        Mouse.Release(MouseButton.Left);
        Host.Step(1);
        Assert.True(held > 0);
        Assert.Equal(glides, view.Offset.y > held + 1);
    }
}
