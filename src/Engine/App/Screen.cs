namespace Rollendra.Engine.App;

/// <summary>The size of the picture in pixels. A headless host has one too, so that layouts can be tested.</summary>
public static class Screen
{
    public static int Width { get; internal set; } = 1280;
    public static int Height { get; internal set; } = 720;
}
