using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>The canvas of the script editor. The middle mouse button pans it, and the scroll wheel zooms at the pointer.</summary>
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
    /// Centres the origin at full size. If that doesn't show all panels, centres the panels instead, and zooms out if necessary. If they
    /// are too far apart even for the smallest zoom, shows the panel nearest to the origin at full size.
    /// </summary>
    /// <param name="hiddenRight">Width of the area at the right edge that is covered by the side panel.</param>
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

        // Size of the area around the origin that contains all panels.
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
        var pointUnderPointer = content.InverseTransformPoint(pointer.Position);
        Zoom += pointer.ScrollDelta.y * ZoomStep;

        // Keep the same point of the graph under the pointer.
        content.Position += (Vector3)pointer.Position - content.TransformPoint(pointUnderPointer);
    }

    void IView.Build()
    {
        ground = SceneObject.AddComponent<DottedGround>();
        content = this.Add(Area()).Named("Nodes").At(Corner.Center, 0, 0, 0, 0);
    }

    /// <summary>
    /// Pans while the middle mouse button is held. This reads the mouse directly, because drag events would go to the panel or text field
    /// under the pointer.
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

        // After the button was released, the pointer may have moved on within the same frame.
        Vector3 pointer = panning ? Mouse.Position : Mouse.ReleasedAt(MouseButton.Middle);
        content.Position = originPos + pointer - originMouse;
    }

    protected override void AfterUpdate() => ground.Follow(content.AnchoredPosition, Zoom);
}
