namespace Rollendra.Engine.Graphics;

/// <summary>How often the graphics card was asked to draw since the program began; for measuring.</summary>
internal static class DrawCalls
{
    public static int Count { get; set; }
}
