using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Ui;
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

    [Fact]
    public void A_press_beside_the_handle_brings_it_there_and_drags_it_on()
    {
        var view = Page.Add(Scroll(Area().Sized(height: 8000))).Sized(600, 800);
        Host.Step();
        var area = Neighbours.PixelAreaOf(view.Rect());
        var low = new Vector2(area.XMax - 2, area.YMin + 0.25f * area.height);
        User.ClickAt(low);
        Assert.Equal(0.25f, view.NormalizedPosition.y, 0.05f);

        User.Drag(low, new Vector2(low.x, area.YMin + 0.5f * area.height));
        Assert.Equal(0.5f, view.NormalizedPosition.y, 0.05f);
    }

    [Fact]
    public void The_bar_of_a_list_that_fits_covers_nothing()
    {
        var key = RowButton("Row");
        Page.Add(Scroll(Column(key))).Sized(600, 800);
        Host.Step();
        var area = Neighbours.PixelAreaOf(key.Rect());
        Assert.True(EventSystem.Raycast(new Vector2(area.XMax - 2, area.Center.y))!.Transform.IsChildOf(key.Transform));
    }
}
