using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Scales a canvas with the size of the window, so that a layout for one resolution fits all others.</summary>
public class OverlayCanvasScaler : Component
{
    /// <summary>The resolution that the layout is made for, at a <see cref="CanvasScale"/> of 1.</summary>
    public Vector2 Resolution = new(1920, 1080);

    /// <summary>If true, only the window's height determines the scale. Narrow windows then cut off the sides.</summary>
    public bool scaleByHeightAlways;

    [Stored] private float canvasScale = 1;
    private Canvas? canvas;
    private double prevScaleFactor;
    private float prevCanvasScale;

    /// <summary>Additional factor, for example from the user's settings. Takes effect immediately.</summary>
    public float CanvasScale
    {
        get => canvasScale;
        set
        {
            canvasScale = value;
            Handle();
        }
    }

    protected override void OnEnable() => Handle();

    protected override void OnDisable() => Apply(1);

    protected override void Update() => Handle();

    /// <summary>Calculates the scale from the size of the window and applies it to the canvas.</summary>
    protected virtual void Handle()
    {
        canvas ??= GetComponent<Canvas>();
        if (canvas is not { IsAlive: true, IsRoot: true }) return;

        var size = new Vector2(Screen.Width, Screen.Height);
        if (canvas is { Mode: CanvasMode.Viewport, Camera: { IsAlive: true } camera }) size *= camera.Viewport.Size;
        var fit = size / Resolution;
        Apply(scaleByHeightAlways ? fit.y : MathF.Min(fit.x, fit.y));
    }

    private void Apply(float fit)
    {
        if (canvas is not { IsAlive: true, IsRoot: true } || (fit == prevScaleFactor && canvasScale == prevCanvasScale)) return;
        prevScaleFactor = fit;
        prevCanvasScale = canvasScale;
        canvas.ScaleFactor = canvasScale * fit;
    }
}
