using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Marks a user interface element that hides the whole window. While one is active, cameras draw only when <see cref="Camera.Render"/> is
/// called.
/// </summary>
public sealed class WorldCover : Component
{
    private static int running;

    public static bool IsUp => running > 0;

    protected override void OnEnable() => running++;

    protected override void OnDisable() => running--;
}
