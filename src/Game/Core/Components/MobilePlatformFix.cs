namespace Rollendra.Game.Core;

/// <summary>Limits the frame rate to the display's refresh rate, and keeps the display from switching off.</summary>
public sealed class MobilePlatformFix : Component
{
    protected override void Awake()
    {
        Screen.FrameRateCap = (int)MathF.Round(Screen.RefreshRate);
        Screen.KeepAwake();
    }
}
