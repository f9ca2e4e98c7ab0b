using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Input;

/// <summary>What is stored about the window and the graphics.</summary>
public sealed class VideoSettings
{
    public ScreenOrientation Orientation;

    /// <summary>If 0, the desktop's own size and refresh rate are used.</summary>
    public int Width;
    public int Height;
    public float RefreshRate;
    public bool FullScreen = true;

    /// <summary>If null, the quality is as high as this machine can draw smoothly.</summary>
    public QualityLevel? Quality;
    public bool VSync = true;

    /// <summary>In frames per second; 0 for no limit.</summary>
    public int FrameRateCap;
}
