using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Sets a camera's viewport to the part of the screen that a UI rectangle covers.</summary>
public sealed class SyncViewportToRectTransform : Component
{
    public Camera? camera;
    public RectTransform? rectTransform;

    protected override void Update()
    {
        if (camera is not { IsAlive: true } || rectTransform.CheckReference()?.GetParentCanvas() is not { } canvas) return;
        var screen = canvas.Root.PixelRect.Size;
        var covered = rectTransform!.GetWorldRect();
        camera.Viewport = new Rect(covered.Min / screen, covered.Size / screen);
    }
}
