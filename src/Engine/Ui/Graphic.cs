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

    /// <summary>Whether pointers meet it.</summary>
    public bool RaycastTarget = true;

    public RectTransform Rect => (RectTransform)Transform;

    /// <summary>The canvas that it is painted on, or null.</summary>
    public Canvas? Canvas => GetComponentInParent<Canvas>();

    /// <summary>Has it painted again. Properties do that by themselves.</summary>
    public void MarkChanged()
    {
        trace.Version++;
        if (Running) Canvases.MarkChanged(Transform);
    }

    /// <summary>Paints into a space that begins at the upper left corner of the rectangle, with y pointing down.</summary>
    protected internal abstract void Paint(Painter painter, Vector2 size);

    /// <summary>
    /// Where it paints, in the same space; more than its rectangle if it has a lip or an outline. Nothing is painted elsewhere.
    /// </summary>
    protected internal virtual SKRect PaintedArea(Vector2 size) => new(0, 0, size.x, size.y);

    protected override void OnEnable() => Canvases.MarkReordered(Transform);

    protected override void OnDisable() => Canvases.MarkReordered(Transform);

    /// <summary>Painted after all that lies beside its parent, which would cover what reaches beyond it.</summary>
    protected internal virtual bool IsRaised => false;

    /// <summary>For the setters of subclasses: stores the value and has the element painted again when it is another one.</summary>
    protected void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        MarkChanged();
    }
}
