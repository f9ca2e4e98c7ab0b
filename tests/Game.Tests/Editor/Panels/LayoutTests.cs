/*
 * Checks that the arrangement of the editor's panels reacts to dragging and survives a restart.
 * Most tests change the layout by mouse or through the settings, call Restart and then compare the
 * share of the screen that the level view takes up. That share is read from the camera's viewport,
 * so it shows what is really laid out and not what the settings hold.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Editor;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

public sealed class LayoutTests : PanelTest
{
    private static LayoutManager Panels => BuilderUi.Instance.layout;

    /// <summary>
    /// The viewport's width as a fraction: 0.5 after the splitter is dragged to the middle of the
    /// screen.
    /// </summary>
    private float ViewShare => Builder.tools.Camera.Camera.Viewport.Size.x;

    [Fact]
    public void Splitters_tabs_and_perspective_are_kept_after_a_restart()
    {
        var splitter = User.ScrollIntoReach(Panels.GetComponentInChildren<DockSlider>()!.Handle!);
        User.Drag(splitter, new Vector2(Screen.Width / 2f, splitter.y));
        User.Click("ORTHO");
        User.Click(SceneManager.Find<TabManager>()!.Tabs[0].Header); // closes this tab
        Restart();
        Assert.Equal(0.5f, ViewShare, 0.01f);
        Assert.True(Builder.tools.Camera.Orthographic);
        Assert.Equal([false, true], SceneManager.Find<TabManager>()!.Tabs.Select(tab => tab.IsOpen));
    }

    [Fact]
    public void A_splitter_leaves_the_scroll_bar_beside_it_free()
    {
        Builder.SelectedPrefab.Value = null;
        // Enough rows to overflow the panel, so that it needs its scroll bar.
        for (var i = 0; i < 30; i++) Editor.Place("Disc");
        Editor.Host.Step(0.1f);
        var bar = Neighbours.PixelAreaOf(Panels.hierarchy.GetComponentInChildren<ScrollBar>()!.Rect());
        // Half a pixel inside the bar's right edge, where a splitter that reaches too far would
        // catch the pointer first.
        var met = EventSystem.Raycast(new Vector2(bar.XMax - 0.5f, bar.Center.y));
        Assert.NotNull(met?.GetComponentInParent<ScrollBar>());
    }

    [Theory]
    [InlineData(-3)]
    [InlineData(3)]
    public void The_splitter_can_be_grabbed_on_both_sides_and_does_not_jump(float pixelsBeside)
    {
        var edge = Neighbours.PixelAreaOf(Panels.main).XMax;
        // The splitter is grabbed 3 pixels to either side of a point 1 pixel past the panel's
        // edge, so at edge - 2 and edge + 4. Both drags must move the edge by exactly 100, without
        // first snapping to the pointer.
        var grabbedPoint = new Vector2(edge + 1 + pixelsBeside, 300);
        User.Drag(grabbedPoint, grabbedPoint - new Vector2(100, 0));
        Assert.Equal(edge - 100, Neighbours.PixelAreaOf(Panels.main).XMax, 0.1f);
    }

    [Fact]
    public void Another_layout_replaces_all_splitters_and_is_kept_after_a_restart()
    {
        const float share = 0.6f;
        Panels.Layout = LayoutSettings.InLineLayout;
        Editor.Host.Step(0.1f);
        Assert.Equal(share, ViewShare, 0.01f);

        // Three splitters divide the four panels.
        Assert.Equal(3, Panels.GetComponentsInChildren<Shape>().Count(shape => shape.Name == "Splitter"));
        Restart();
        Assert.Equal(share, ViewShare, 0.01f);
    }

    [Fact]
    public void The_default_replaces_a_stored_layout_that_lacks_a_panel()
    {
        const float defaultViewShare = 0.7f;
        // Each entry damages a working layout in one way: a wrong panel name, "PREFABS" in the
        // place of another panel, an unknown direction or a missing branch.
        Action<BinaryTreeNode<LayoutNode>>[] faults =
        [
            tree => tree.Left!.Item.Id = "nothing",
            tree => tree.Left!.Item.Id = "PREFABS",
            tree => tree.Right!.Item.Direction = "diagonal",
            tree => tree.Right = null,
        ];
        foreach (var spoil in faults)
        {
            var layout = LayoutSettings.InLineLayout;
            Context.Settings.BuilderSettings.LayoutSettings.Layout = layout;
            spoil(layout);
            Context.Instance.SettingsDataManager.Save();
            Restart();
            // The in-line layout would give 0.6, so 0.7 shows that the default was used and not
            // the damaged layout with its fault ignored.
            Assert.Equal(defaultViewShare, ViewShare, 0.01f);
        }
    }
}
