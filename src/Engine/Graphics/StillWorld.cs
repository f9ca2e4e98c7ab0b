namespace Rollendra.Engine.Graphics;

/// <summary>
/// Everything that stands still can be gathered: it is then drawn in a few large pieces, with soft light in its corners, and with the
/// printed sheet below. What moves, appears or vanishes later is noticed by itself.
/// </summary>
public static class StillWorld
{
    /// <summary>To be called when a level stands complete; the work is done before the next picture.</summary>
    public static void Gather()
    {
        Requested = true;
        IsGathered = true;
    }

    /// <summary>Everything is drawn for itself again, before a plain background.</summary>
    public static void Release()
    {
        Requested = false;
        IsGathered = false;
    }

    public static bool IsGathered { get; private set; }

    internal static bool Requested { get; set; }
}
