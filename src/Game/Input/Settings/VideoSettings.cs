using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Input;

/// <summary>What is stored about the window and the picture.</summary>
public sealed class VideoSettings
{
    public ScreenOrientation Orientation;

    /// <summary>0: the desktop's own size and rate.</summary>
    public int Width;
    public int Height;
    public float RefreshRate;
    public bool FullScreen = true;

    /// <summary>None: as high as this machine draws it smoothly.</summary>
    public QualityLevel? Quality;
    public bool VSync = true;

    /// <summary>Frames a second; 0 for no limit.</summary>
    public int FrameRateCap;
}
