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

    /// <summary>Whether pointers can hit the element. If not, they go through it.</summary>
    public bool RaycastTarget = true;

    public RectTransform Rect => (RectTransform)Transform;

    /// <summary>The canvas on which the graphic is painted, or null.</summary>
    public Canvas? Canvas => GetComponentInParent<Canvas>();

    /// <summary>Has the element painted again. The setters of its properties call this themselves.</summary>
    public void MarkChanged()
    {
        trace.Version++;
        if (Running) Canvases.MarkChanged(Transform);
    }

    /// <summary>Paints into a space that begins at the upper left corner of the rectangle, with y pointing down.</summary>
    protected internal abstract void Paint(Painter painter, Vector2 size);

    /// <summary>
    /// The area that <see cref="Paint"/> may paint on, in the same space: larger than the rectangle if something sticks out, for example an
    /// outline.
    /// </summary>
    protected internal virtual SKRect PaintedArea(Vector2 size) => new(0, 0, size.x, size.y);

    protected override void OnEnable() => Canvases.MarkReordered(Transform);

    protected override void OnDisable() => Canvases.MarkReordered(Transform);

    /// <summary>
    /// Whether the graphic is painted after its parent's neighbours. Otherwise they could cover what sticks out of the parent.
    /// </summary>
    protected internal virtual bool IsRaised => false;

    /// <summary>For the setters of subclasses: stores the value and, if it has changed, has the element painted again.</summary>
    protected void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        MarkChanged();
    }
}
