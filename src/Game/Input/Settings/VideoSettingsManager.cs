/*
 * Ties each stored video setting to the engine call that puts it into effect. Setting an option
 * writes to the stored settings, runs its apply method and saves, unless the value is only being
 * tried out. A refresh runs the apply methods alone, so they take no argument and read the stored
 * settings instead.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Input;

/// <summary>The options for the window and the quality of its graphics.</summary>
public sealed class VideoSettingsManager : SettingsGroup
{
    public VideoSettingsManager()
    {
        // Resolution and FullScreen share ApplyWindow because the engine takes both in one call.
        Resolution = Option(() => StoredResolution, StoreResolution, ApplyWindow);
        Orientation = Option(() => Video.Orientation, value => Video.Orientation = value, ApplyOrientation);
        FullScreen = Option(() => Video.FullScreen, value => Video.FullScreen = value, ApplyWindow);
        // While no quality is stored, this shows the level the engine currently uses. Setting the
        // option always stores a level.
        Quality = Option(() => Video.Quality ?? Engine.Graphics.Quality.Level, value => Video.Quality = value, ApplyQuality);
        VSync = Option(() => Video.VSync, value => Video.VSync = value, static () => Screen.VerticalSync = Video.VSync);
        FrameRateCap = Option(() => Video.FrameRateCap, value => Video.FrameRateCap = value, ApplyFrameRateCap);
    }

    /// <summary>
    /// Automatic has to stay first: CalibrationDialog saves the first entry if the device was never
    /// held sideways.
    /// </summary>
    public static IReadOnlyList<ScreenOrientation> OrientationList { get; } =
        [ScreenOrientation.Automatic, ScreenOrientation.LandscapeLeft, ScreenOrientation.LandscapeRight];

    /// <summary>For phones and tablets.</summary>
    public PropertyBinding<ScreenOrientation> Orientation { get; }

    /// <summary>If null, a full screen has the desktop's own resolution, and a window any size.</summary>
    public PropertyBinding<Resolution?> Resolution { get; }
    public PropertyBinding<bool> FullScreen { get; }
    public PropertyBinding<QualityLevel> Quality { get; }
    public PropertyBinding<bool> VSync { get; }

    /// <summary>0 for no limit.</summary>
    public PropertyBinding<int> FrameRateCap { get; }

    private static VideoSettings Video => Settings.VideoSettings;

    /// <summary>The stored resolution, or null if the display doesn't offer it any more.</summary>
    private static Resolution? StoredResolution => Screen.Resolutions.FirstOrDefault(offered =>
        (offered.Width, offered.Height, offered.RefreshRate) == (Video.Width, Video.Height, Video.RefreshRate));

    private static void StoreResolution(Resolution? resolution)
    {
        // Null is stored as 0 in all three fields, which stands for the desktop's own mode.
        Video.Width = resolution?.Width ?? 0;
        Video.Height = resolution?.Height ?? 0;
        Video.RefreshRate = resolution?.RefreshRate ?? 0;
    }

    private static void ApplyOrientation() => Screen.Orientation = Video.Orientation;

    private static void ApplyFrameRateCap() => Screen.FrameRateCap = Video.FrameRateCap;

    /// <summary>
    /// Size and refresh rate must all match an offered mode: a stored 1920 by 1080 at 60 is not
    /// found if the display offers that size only at 144.
    /// </summary>
    private static void ApplyWindow() => Screen.SetFullScreen(Video.FullScreen, StoredResolution);

    private static void ApplyQuality()
    {
        // The automatic case leaves the stored quality null, so it remains automatic at the next
        // start.
        if (Video.Quality is { } chosen) Engine.Graphics.Quality.Level = chosen;
        else Engine.Graphics.Quality.IsAutomatic = true;
    }
}
