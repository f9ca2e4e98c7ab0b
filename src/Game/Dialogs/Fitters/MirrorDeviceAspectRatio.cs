using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Gives an element the same aspect ratio as the screen.</summary>
public sealed class MirrorDeviceAspectRatio : Component
{
    public AspectFitter? fitter;

    protected override void OnRectChanged()
    {
        if (fitter is { Mode: AspectMode.WidthControlsHeight } widthFitter) widthFitter.AspectRatio = Screen.Width / (float)Screen.Height;
    }
}
