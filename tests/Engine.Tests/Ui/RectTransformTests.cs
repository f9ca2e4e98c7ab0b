/*
 * Checks how user interface rectangles are laid out, from anchors, offsets and pivot to size,
 * local position and world corners. The window size is global state of Screen, so the constructor
 * sets it to 1000 x 500 before each test, while a headless host is running. AddRect makes the
 * rectangles, either below a canvas, where world coordinates correspond to window pixels, or
 * without one, where the tests look at local values.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Xunit;

namespace Rollendra.Engine.Tests.Ui;

public sealed class RectTransformTests : IDisposable
{
    private readonly HeadlessHost host = new();

    /// <summary>
    /// Field initialisers run before this body, so the host already exists when the window gets its
    /// size.
    /// </summary>
    public RectTransformTests() => Screen.Resize(1000, 500);

    public void Dispose() => host.Dispose();

    private static RectTransform AddRect(Transform? parent = null) => (RectTransform)SceneObject.WithRect("Rect", parent).Transform;

    [Fact]
    public void Anchors_tie_a_rectangle_to_a_part_of_its_parent()
    {
        var parent = AddRect(Canvas.Create("Canvas").Transform);
        // Pinned to the lower left, the parent covers x from 100 to 500 and y from 50 to 250.
        parent.Pin(Vector2.Zero, new Vector2(100, 50), new Vector2(400, 200));
        var child = AddRect(parent);
        child.AnchorMin = new Vector2(0.25f, 0);
        child.AnchorMax = new Vector2(0.75f, 1);
        child.OffsetMin = new Vector2(10, 20);
        child.OffsetMax = new Vector2(-30, -40);

        Assert.Equal(new Vector2(400 / 2 - 10 - 30, 200 - 20 - 40), child.Size);

        // The left side is at 100 + 400 / 4 + 10.
        Vector3[] corners = [new(210, 70), new(210, 210), new(370, 210), new(370, 70)];
        Assert.Equal(corners, child.WorldCorners);

        // The parent grows: the child keeps its distance from the anchors.
        parent.SizeDelta = new Vector2(800, 200);
        // Half of 800, less the offsets of 10 and 30, is 360. The parent's left side stays at 100,
        // so the child's moves to 100 + 800 / 4 + 10 = 310.
        Assert.Equal(new Vector2(360, 140), child.Size);
        Assert.Equal(new Vector3(310, 70), child.WorldCorners[0]);
    }

    [Fact]
    public void Offsets_pivot_and_position_are_kept_consistent()
    {
        var rect = AddRect(AddRect());
        rect.Pivot = new Vector2(0.25f, 1);
        rect.OffsetMin = new Vector2(-20, -10);
        rect.OffsetMax = new Vector2(60, 30);
        Assert.Equal((new Vector2(80, 40), new Vector2(-20 + 80 / 4, 30)), (rect.SizeDelta, rect.AnchoredPosition));

        // The anchored position changes with the local one.
        rect.LocalPosition = new Vector3(7, 9, 3);
        // The lower left offset is the position minus pivot times size: 7 - 0.25 * 80 = -13 and 9
        // - 1 * 40 = -31.
        Assert.Equal((new Vector2(7, 9), new Vector2(7 - 80 / 4, 9 - 40)), (rect.AnchoredPosition, rect.OffsetMin));

        // The pivot stays in place, so the rectangle moves.
        rect.Pivot = new Vector2(-1, 0);
        // Rect is measured from the pivot, so its corner is at minus pivot times size, which is 80
        // and 0 here.
        Assert.Equal(new Rect(80, 0, 80, 40), rect.Rect);
    }

    [Fact]
    public void A_canvas_fills_the_window_whatever_its_scale_factor()
    {
        var canvas = Canvas.Create("Canvas");
        canvas.ScaleFactor = 0.5f;
        var corner = AddRect(canvas.Transform);
        corner.Pin(Vector2.One, new Vector2(-10, -10), new Vector2(100, 100));

        // Corner 2 is the upper right one. It is 10 canvas units or 5 pixels from that of the window.
        Assert.Equal(new Vector2(2000, 1000), ((RectTransform)canvas.Transform).Size);
        Assert.Equal(new Vector3(1000 - 5, 500 - 5), corner.WorldCorners[2]);

        Screen.Resize(1600, 900);
        // The corners are read again only after a step, in which the canvas can take over the new
        // window size.
        host.Step();
        Assert.Equal(new Vector3(1600 - 5, 900 - 5), corner.WorldCorners[2]);
    }

    [Fact]
    public void Copies_keep_their_anchors_and_offsets()
    {
        var parent = AddRect();
        // The child's rectangle follows from this size, so the copy needs the size as well as the
        // anchors.
        parent.SizeDelta = new Vector2(300, 300);
        var child = AddRect(parent);
        child.Stretch(10, 20, 30, 40);
        var copy = (RectTransform)Copies.Make(parent.SceneObject).Transform;
        Assert.Equal(child.Rect, ((RectTransform)copy.GetChild(0)).Rect);
        Assert.Equal(child.LocalPosition, copy.GetChild(0).LocalPosition);
    }

    private sealed class Listener : Component
    {
        public int Calls;

        protected override void OnRectChanged() => Calls++;
    }

    [Fact]
    public void Components_are_notified_of_a_new_size_but_not_of_a_new_position()
    {
        var parent = AddRect();
        var child = AddRect(parent);
        child.Stretch();
        // Added after Stretch, so the change made by that call isn't counted.
        var listener = child.SceneObject.AddComponent<Listener>();
        parent.SizeDelta = new Vector2(200, 100);
        Assert.Equal(1, listener.Calls);
        parent.AnchoredPosition = new Vector2(5, 5);
        // This is the size that the parent already has, so the count must stay at 1.
        parent.SizeDelta = new Vector2(200, 100);
        Assert.Equal(1, listener.Calls);
    }
}
