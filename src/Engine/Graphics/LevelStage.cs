using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Merges the static geometry of a level into the "stage". It needs few draw calls, has darker corners (ambient occlusion), and a printed
/// sheet below it. Objects that move, appear or vanish later are detected automatically.
/// </summary>
public static class LevelStage
{
    private static LoadedScene? owner;

    /// <summary>
    /// Call this after all objects of a level have been created. The stage is ready for the next frame, or soon after if it is huge, and
    /// lasts until the active scene ends.
    /// </summary>
    /// <param name="edited">For the level editor: moved blocks soon rejoin the stage, so that they get its shadows.</param>
    public static void Build(bool edited = false)
    {
        IsBuildRequested = true;
        IsEdited = edited;
        owner = SceneManager.Active;
    }

    /// <summary>Removes the stage. All objects are then drawn separately again, in front of a plain background.</summary>
    public static void Release()
    {
        IsBuildRequested = false;
        owner = null;
    }

    public static bool IsActive => owner != null && owner == SceneManager.Active;

    public static bool IsEdited { get; private set; }

    internal static bool IsBuildRequested { get; set; }
}
