using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>Anything that the interface paints.</summary>
public abstract class Graphic : Component, IPainted
{
    private PaintTrace trace;

    ref PaintTrace IPainted.Trace => ref trace;

    [field: Stored]
    public Color Color
    {
        get;
        set => Change(ref field, value);
    } = Color.White;

    /// <summary>Whether pointers can hit the element. If not, they hit what is behind it.</summary>
    public bool RaycastTarget = true;

    public RectTransform Rect => (RectTransform)Transform;

    /// <summary>The canvas on which the graphic is painted, or null.</summary>
    public Canvas? Canvas => GetComponentInParent<Canvas>();

    /// <summary>Makes the canvas repaint this element. Property setters already call this.</summary>
    public void MarkChanged()
    {
        trace.Version++;
        if (Running) Canvases.MarkChanged(Transform);
    }

    /// <summary>Paints the element. The canvas's origin is the upper left corner of the rectangle, and y points down.</summary>
    protected internal abstract void Paint(Painter painter, Vector2 size);

    /// <summary>
    /// The area that <see cref="Paint"/> may paint on, in the same space: larger than the rectangle if something sticks out, for example an
    /// outline.
    /// </summary>
    protected internal virtual SKRect PaintedArea(Vector2 size) => new(0, 0, size.x, size.y);

    protected override void OnEnable() => Canvases.MarkReordered(Transform);

    protected override void OnDisable() => Canvases.MarkReordered(Transform);

    /// <summary>
    /// Whether the graphic is painted on top of its parent's siblings, which could otherwise cover it where it sticks out of the parent.
    /// </summary>
    protected internal virtual bool IsRaised => false;

    /// <summary>For property setters: stores the value, and calls <see cref="MarkChanged"/> if it's different.</summary>
    protected void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        MarkChanged();
    }
}
