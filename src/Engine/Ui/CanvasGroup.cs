using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Fades an object and its children as one picture, so that they don't shine through each other. Can also disable their controls, or make
/// pointers ignore them.
/// </summary>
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

    /// <summary>If false, the controls on this object and its children look and act as if they were disabled.</summary>
    [field: Stored]
    public bool Interactable
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Selectable.RefreshStates(Transform);
        }
    } = true;

    /// <summary>If false, pointers ignore this object and its children, and hit what is behind them.</summary>
    public bool BlocksRaycasts = true;

    protected override void OnEnable() => RefreshGroup();

    protected override void OnDisable() => RefreshGroup();

    private void RefreshGroup()
    {
        Canvases.MarkReordered(Transform);
        if (!Interactable) Selectable.RefreshStates(Transform);
    }
}
