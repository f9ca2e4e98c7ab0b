using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Gathers everything in a level that stands still. This "stage" is then drawn in a few large pieces, with soft light in its corners, and
/// with the printed sheet below. Things that move, appear or vanish later are noticed automatically.
/// </summary>
public static class StillWorld
{
    private static LoadedScene? owner;

    /// <summary>
    /// Call this when a level is complete. The stage is gathered for the next frame, or soon after if it is huge, and lasts until the
    /// active scene ends.
    /// </summary>
    /// <param name="edited">For the editor: moved blocks rejoin the stage soon, so that the author sees them with their shadows.</param>
    public static void Gather(bool edited = false)
    {
        Requested = true;
        IsEdited = edited;
        owner = SceneManager.Active;
    }

    /// <summary>Gives up the stage: everything is drawn on its own again, in front of a plain background.</summary>
    public static void Release()
    {
        Requested = false;
        owner = null;
    }

    public static bool IsGathered => owner != null && owner == SceneManager.Active;

    public static bool IsEdited { get; private set; }

    internal static bool Requested { get; set; }
}
