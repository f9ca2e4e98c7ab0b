/*
 * Tests scroll views with the mouse: scrolling on after a release, pressing and dragging the bar,
 * and the absence of a bar when the content fits. Positions are worked out from the painted areas,
 * so a step comes first where the layout must be done.
 */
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
    public void A_list_scrolls_on_only_if_it_is_released_while_it_moves(float pause, bool scrollsOn)
    {
        var view = Page.Add(Scroll(Area().Sized(height: 9000))).Sized(600, 800);
        var from = User.ScrollIntoReach(view);
        User.MoveTo(from);
        Mouse.Press(MouseButton.Left);
        // Moves up by 100 in all, then holds still for the pause before the release.
        for (var step = 0; step < 6; step++) User.MoveTo(from + new Vector2(0, 20 * step));
        Host.Step(pause);

        var offsetAtRelease = view.Offset.y;
        Mouse.Release(MouseButton.Left);
        Host.Step(1);
        Assert.True(offsetAtRelease > 0);
        // The margin of 1 keeps a tiny remaining movement from counting as scrolling on.
        Assert.Equal(scrollsOn, view.Offset.y > offsetAtRelease + 1);
    }

    [Fact]
    public void Pressing_the_scroll_bar_moves_its_handle_there()
    {
        var view = Page.Add(Scroll(Area().Sized(height: 8000))).Sized(600, 800);
        Host.Step();
        var area = Neighbours.PixelAreaOf(view.Rect());
        // Two pixels inside the right edge is on the bar. A quarter of the height from the bottom
        // stands for the position 0.25, as 0 is the lower end.
        var low = new Vector2(area.XMax - 2, area.YMin + 0.25f * area.height);
        User.ClickAt(low);
        Assert.Equal(0.25f, view.NormalizedPosition.y, 0.05f);

        User.Drag(low, new Vector2(low.x, area.YMin + 0.5f * area.height));
        Assert.Equal(0.5f, view.NormalizedPosition.y, 0.05f);
    }

    [Fact]
    public void A_short_list_has_no_scroll_bar_over_its_rows()
    {
        var row = RowButton("Row");
        Page.Add(Scroll(Column(row))).Sized(600, 800);
        Host.Step();
        var area = Neighbours.PixelAreaOf(row.Rect());
        var rightEdge = new Vector2(area.XMax - 2, area.Center.y);
        Assert.True(EventSystem.Raycast(rightEdge)!.Transform.IsChildOf(row.Transform));
    }
}
