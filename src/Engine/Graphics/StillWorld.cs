using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Everything that stands still can be gathered: it is then drawn in a few large pieces, with soft light in its corners, and with the
/// printed sheet below. What moves, appears or vanishes later is noticed by itself.
/// </summary>
public static class StillWorld
{
    private static LoadedScene? owner;

    /// <summary>
    /// To be called when a level stands complete; the work is done before the next picture. It ends with the active scene.
    /// </summary>
    /// <param name="edited">An author moves what stands, and wants to see it with its shadow soon.</param>
    public static void Gather(bool edited = false)
    {
        Requested = true;
        IsEdited = edited;
        owner = SceneManager.Active;
    }

    /// <summary>Everything is drawn for itself again, before a plain background.</summary>
    public static void Release()
    {
        Requested = false;
        owner = null;
    }

    public static bool IsGathered => owner != null && owner == SceneManager.Active;

    public static bool IsEdited { get; private set; }

    internal static bool Requested { get; set; }
}
