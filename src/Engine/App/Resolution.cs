namespace Rollendra.Engine.App;

/// <summary>A full-screen mode of the display.</summary>
public sealed record Resolution(int Width, int Height, float RefreshRate);
