using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Scales a canvas with the window, so that a layout made for one resolution fits every other.</summary>
public class OverlayCanvasScaler : Component
{
    /// <summary>The area, in canvas units, that just fits into the window at a <see cref="CanvasScale"/> of 1.</summary>
    public Vector2 Resolution = new(1920, 1080);

    /// <summary>If true, narrow windows cut off the sides instead of making everything smaller.</summary>
    public bool scaleByHeightAlways;

    [Stored] private float canvasScale = 1;
    private Canvas? canvas;
    private double prevScaleFactor;
    private float prevCanvasScale;

    /// <summary>Multiplies the scale that follows from the window's size. Takes effect at once.</summary>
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

    /// <summary>Works out the scale and applies it.</summary>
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
