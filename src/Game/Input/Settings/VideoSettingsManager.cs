using Rollendra.Engine.Graphics;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Input;

/// <summary>The window and how much its pictures may cost.</summary>
public sealed class VideoSettingsManager : SettingsGroup
{
    public VideoSettingsManager()
    {
        Resolution = Option(() => Chosen, Choose, ApplyWindow);
        Orientation = Option(() => Video.Orientation, value => Video.Orientation = value, ApplyOrientation);
        FullScreen = Option(() => Video.FullScreen, value => Video.FullScreen = value, ApplyWindow);
        Quality = Option(() => Video.Quality ?? Engine.Graphics.Quality.Level, value => Video.Quality = value, ApplyQuality);
        VSync = Option(() => Video.VSync, value => Video.VSync = value, static () => Screen.VerticalSync = Video.VSync);
        FrameRateCap = Option(() => Video.FrameRateCap, value => Video.FrameRateCap = value, ApplyFrameRateCap);
    }

    public static IReadOnlyList<ScreenOrientation> OrientationList { get; } =
        [ScreenOrientation.Automatic, ScreenOrientation.LandscapeLeft, ScreenOrientation.LandscapeRight];

    /// <summary>For phones and tablets.</summary>
    public PropertyBinding<ScreenOrientation> Orientation { get; }

    /// <summary>None is the desktop's own on the full screen, and any size in a window.</summary>
    public PropertyBinding<Resolution?> Resolution { get; }
    public PropertyBinding<bool> FullScreen { get; }
    public PropertyBinding<QualityLevel> Quality { get; }
    public PropertyBinding<bool> VSync { get; }

    /// <summary>0 for no limit.</summary>
    public PropertyBinding<int> FrameRateCap { get; }

    private static VideoSettings Video => Settings.VideoSettings;

    /// <summary>Only one that the display still offers.</summary>
    private static Resolution? Chosen => Screen.Resolutions.FirstOrDefault(offered =>
        (offered.Width, offered.Height, offered.RefreshRate) == (Video.Width, Video.Height, Video.RefreshRate));

    private static void Choose(Resolution? resolution)
    {
        Video.Width = resolution?.Width ?? 0;
        Video.Height = resolution?.Height ?? 0;
        Video.RefreshRate = resolution?.RefreshRate ?? 0;
    }

    private static void ApplyOrientation() => Screen.Orientation = Video.Orientation;

    private static void ApplyFrameRateCap() => Screen.FrameRateCap = Video.FrameRateCap;

    private static void ApplyWindow() => Screen.SetFullScreen(Video.FullScreen, Chosen);

    private static void ApplyQuality()
    {
        if (Video.Quality is { } chosen) Engine.Graphics.Quality.Level = chosen;
        else Engine.Graphics.Quality.IsAutomatic = true;
    }
}
