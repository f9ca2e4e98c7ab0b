using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Marks something of the interface that hides the whole window: while it runs, no camera draws by itself.</summary>
public sealed class WorldCover : Component
{
    private static int running;

    public static bool IsUp => running > 0;

    protected override void OnEnable() => running++;

    protected override void OnDisable() => running--;
}
