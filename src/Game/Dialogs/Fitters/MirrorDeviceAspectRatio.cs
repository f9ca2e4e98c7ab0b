using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Gives an image of the screen the same aspect ratio as the screen itself.</summary>
public sealed class MirrorDeviceAspectRatio : Component
{
    public AspectFitter? fitter;

    protected override void OnRectChanged()
    {
        if (fitter is { Mode: AspectMode.WidthControlsHeight } widthFitter) widthFitter.AspectRatio = Screen.Width / (float)Screen.Height;
    }
}
