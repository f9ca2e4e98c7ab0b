using Rollendra.Engine.Ui;
using SkiaSharp;

namespace Rollendra.Game.Ui;

/// <summary>A ring around the control that has the focus, including the control's raised lower edge.</summary>
public sealed class FocusRing : Graphic
{
    private const float Gap = 4;
    private const float RingWidth = 6;
    private const float TightRingWidth = 4;

    public float Radius;
    public float Lip;

    /// <summary>Whether the ring touches the control, as in the editors, which have no room for a gap.</summary>
    public bool Tight;

    private Selectable? control;

    /// <summary>Adds a ring to a control. It's visible only while the control has the focus.</summary>
    public static FocusRing Attach(Selectable control, float radius, float lip = 0)
    {
        var ring = SceneObject.WithRect("Focus", control.Transform).AddComponent<FocusRing>();
        ring.Radius = radius;
        ring.Lip = lip;
        ring.Tight = UiTheme.Current.IsEditor;
        ring.RaycastTarget = false;
        ring.SceneObject.AddComponent<LayoutElement>().Ignore = true;
        ring.Rect.Stretch();
        return ring;
    }

    protected override bool IsRaised => true;

    protected override SKRect PaintedArea(Vector2 size)
    {
        if (control is not { HasFocus: true }) return SKRect.Empty;
        return new SKRect(-Gap - RingWidth, -Gap - RingWidth, size.x + Gap + RingWidth, size.y + Lip + Gap + RingWidth);
    }

    protected override void Awake()
    {
        control = Transform.Parent?.GetComponent<Selectable>();
        if (control is not null) control.StateChanged += MarkChanged;
    }

    protected override void OnDestroy()
    {
        if (control is not null) control.StateChanged -= MarkChanged;
    }

    protected override void Paint(Painter painter, Vector2 size)
    {
        if (Tight)
        {
            PaintRing(painter, size, distance: 0, TightRingWidth, Style.Focus);
            return;
        }

        // The gap is filled with a dark ring, so that the yellow one is visible on any background.
        PaintRing(painter, size, distance: Gap / 2, Gap, Style.Ink0);
        PaintRing(painter, size, distance: Gap + RingWidth / 2, RingWidth, Style.Focus);
    }

    /// <param name="distance">From the control's edge to the middle of the ring.</param>
    private void PaintRing(Painter painter, Vector2 size, float distance, float width, Color color)
    {
        var rect = new SKRect(-distance, -distance, size.x + distance, size.y + Lip + distance);
        var controlRadius = MathF.Min(Radius, MathF.Min(size.x, size.y) / 2);
        painter.Canvas.DrawRoundRect(painter.Round(rect, controlRadius + distance), painter.Stroke(color, width));
    }
}
