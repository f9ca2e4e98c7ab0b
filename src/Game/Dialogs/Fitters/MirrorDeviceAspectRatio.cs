using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Gives a picture of the screen the screen's shape.</summary>
public sealed class MirrorDeviceAspectRatio : Component
{
    public AspectFitter? fitter;

    protected override void OnRectChanged()
    {
        if (fitter is { Mode: AspectMode.WidthControlsHeight } shown) shown.AspectRatio = Screen.Width / (float)Screen.Height;
    }
}
