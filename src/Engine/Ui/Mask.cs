using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>Clips the children of its object to the object's rectangle.</summary>
public sealed class Mask : Component, IPainted
{
    private PaintTrace trace;

    ref PaintTrace IPainted.Trace => ref trace;

    [field: Stored]
    public float Radius
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            trace.Version++;
            Canvases.MarkChanged(Transform);
        }
    }

    /// <summary>Whether the graphic on the same object is visible.</summary>
    [field: Stored]
    public bool ShowGraphic
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Canvases.MarkReordered(Transform);
        }
    } = true;

    protected override void OnEnable() => Canvases.MarkReordered(Transform);

    protected override void OnDisable() => Canvases.MarkReordered(Transform);
}
