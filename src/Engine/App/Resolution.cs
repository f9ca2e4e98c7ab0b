namespace Rollendra.Engine.App;

/// <summary>A size and refresh rate that the display offers for the full screen.</summary>
public sealed record Resolution(int Width, int Height, float RefreshRate);
