/*
 * Checks three components by attaching each to an object and either running a frame or calling its
 * pointer handler directly: one copies a rectangle to a camera's viewport, one selects a text
 * field on a certain click and one opens a link.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Core;

/// <summary>Small components that are put on an element of the interface.</summary>
public sealed class InterfaceHelperTests : ScreenTest
{
    [Fact]
    public void A_viewport_covers_its_rectangle()
    {
        var area = Widgets.Area().OnLayer(UiLayer.Page).Add(Widgets.Area().Fill()).Rect();
        // Anchors are fractions of the parent, which is a whole page layer here, so they are also
        // the viewport that is expected.
        area.AnchorMin = new Vector2(0.25f, 0.5f);
        area.AnchorMax = new Vector2(0.75f, 1);
        var sync = new SceneObject().AddComponent<SyncViewportToRectTransform>();
        sync.camera = sync.SceneObject.AddComponent<Camera>();
        sync.rectTransform = area;
        // The viewport is only compared after a frame, which gives the layout and the component a
        // chance to run.
        Host.Step(0.1f);

        Assert.True(sync.camera.Viewport.Min.Distance(area.AnchorMin) < 0.001f, $"It is {sync.camera.Viewport}.");
        Assert.True(sync.camera.Viewport.Max.Distance(area.AnchorMax) < 0.001f, $"It is {sync.camera.Viewport}.");
    }

    [Theory]
    [InlineData(1, false)]
    [InlineData(2, true)]
    [InlineData(3, false)]
    public void Only_the_chosen_click_selects_the_field(int clicks, bool selected)
    {
        var field = Page.Add(Widgets.View<InputBox>()).GetComponentInChildren<TextField>()!;
        Host.Step(0.1f);
        // The event carries its own click count, so a single call stands for a double or triple
        // click. Exactly two clicks select.
        field.SceneObject.AddComponent<MultipleClickSelect>().OnPointerClick(new PointerEvent { ClickCount = clicks });
        Assert.Equal(selected, EventSystem.Selected == field.SceneObject);
    }

    [Fact]
    public void A_link_that_is_no_web_address_is_not_opened()
    {
        var link = new SceneObject().AddComponent<OpenLinkOnClick>();
        // The refusal has to come as an exception from the handler, before anything is passed to
        // the system.
        link.link = "file:///bin/sh";
        Assert.Throws<ArgumentException>(() => link.OnPointerDown(new PointerEvent()));
    }
}
