using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>The background of a graph. The middle mouse button pans the graph, and the wheel zooms about the pointer.</summary>
public sealed class CanvasNavigation : Component, IView, IScrollHandler
{
    private const float ZoomStep = 0.1f;

    public RectTransform content = null!;
    public float minZoom = 0.001f;
    public float maxZoom = 10;

    private DottedGround ground = null!;
    private Vector3 originMouse;
    private Vector3 originPos;
    private bool panning;

    public float Zoom
    {
        get => content.LocalScale.x;
        private set => content.LocalScale = Vector3.One * Math.Clamp(value, minZoom, maxZoom);
    }

    /// <summary>
    /// Shows the origin at full size. If not all panels are visible then, zooms out and shows their middle. If they lie too far apart even
    /// for that, shows the one nearest to the origin at full size.
    /// </summary>
    /// <param name="hiddenRight">The width that is covered at the right edge.</param>
    public void FitPanels(List<RectTransform> panels, float hiddenRight)
    {
        var visibleSize = this.Rect().Size - new Vector2(hiddenRight + Space.Huge, Space.Huge);
        var low = panels.Count > 0 ? panels[0].AnchoredPosition : Vector2.Zero;
        var high = low;
        foreach (var panel in panels)
        {
            low = Vector3.Min(low, panel.AnchoredPosition - panel.Size / 2);
            high = Vector3.Max(high, panel.AnchoredPosition + panel.Size / 2);
        }

        // The size that must be visible around the origin to show all panels.
        var sizeAroundOrigin = Vector3.Max(-low, high) * 2;
        var middle = Vector2.Zero;
        Zoom = 1;
        if (sizeAroundOrigin.x > visibleSize.x || sizeAroundOrigin.y > visibleSize.y)
        {
            var zoomForAll = MathF.Min(visibleSize.x / (high.x - low.x), visibleSize.y / (high.y - low.y));
            if (zoomForAll >= minZoom)
            {
                Zoom = MathF.Min(1, MathF.Floor(zoomForAll / ZoomStep) * ZoomStep);
                middle = (low + high) / 2;
            }
            else
            {
                middle = panels.Select(panel => panel.AnchoredPosition).MinBy(position => position.LengthSquared);
            }
        }

        content.AnchoredPosition = new Vector2(-hiddenRight / 2, 0) - middle * Zoom;
    }

    public void OnScroll(PointerEvent pointer)
    {
        if (panning) return;
        var pointedAt = content.InverseTransformPoint(pointer.Position);
        Zoom += pointer.ScrollDelta.y * ZoomStep;

        // Moves the point that was under the pointer back there.
        content.Position += (Vector3)pointer.Position - content.TransformPoint(pointedAt);
    }

    void IView.Build()
    {
        ground = SceneObject.AddComponent<DottedGround>();
        content = this.Add(Area()).Named("Nodes").At(Corner.Center, 0, 0, 0, 0);
    }

    /// <summary>
    /// Moves the content with the pointer while the middle button is held. The button is read here and not as a drag, which the panels and
    /// their fields would take for themselves.
    /// </summary>
    protected override void Update()
    {
        if (Mouse.WentDown(MouseButton.Middle))
        {
            originMouse = Mouse.PressedAt(MouseButton.Middle);
            originPos = content.Position;
            panning = EventSystem.Raycast(originMouse)?.GetComponentInParent<CanvasNavigation>() is not null;
        }

        if (!panning) return;
        panning = Mouse.IsDown(MouseButton.Middle);
        Vector3 pointer = panning ? Mouse.Position : Mouse.ReleasedAt(MouseButton.Middle);
        content.Position = originPos + pointer - originMouse;
    }

    protected override void AfterUpdate() => ground.Follow(content.AnchoredPosition, Zoom);
}
