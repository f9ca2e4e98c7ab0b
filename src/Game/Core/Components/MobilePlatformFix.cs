namespace Rollendra.Game.Core;

/// <summary>Draws as often as the display can show, and keeps it from going dark.</summary>
public sealed class MobilePlatformFix : Component
{
    protected override void Awake()
    {
        Screen.FrameRateCap = (int)MathF.Round(Screen.RefreshRate);
        Screen.KeepAwake();
    }
}
