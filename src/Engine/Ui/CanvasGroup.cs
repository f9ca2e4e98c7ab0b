using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>Fades everything below it as one picture, and can disable all of it or let pointers through.</summary>
public sealed class CanvasGroup : Component, IPainted
{
    private PaintTrace trace;

    ref PaintTrace IPainted.Trace => ref trace;

    [field: Stored]
    public float Alpha
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            trace.Version++;
            Canvases.MarkChanged(Transform);
        }
    } = 1;

    /// <summary>If false, the controls below this object look and act as if they were disabled.</summary>
    [field: Stored]
    public bool Interactable
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Selectable.RefreshBelow(Transform);
        }
    } = true;

    /// <summary>If false, pointers go through everything below this object.</summary>
    public bool BlocksRaycasts = true;

    protected override void OnEnable() => RefreshBelow();

    protected override void OnDisable() => RefreshBelow();

    private void RefreshBelow()
    {
        Canvases.MarkReordered(Transform);
        if (!Interactable) Selectable.RefreshBelow(Transform);
    }
}
