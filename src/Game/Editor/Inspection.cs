namespace Rollendra.Game.Editor;

/// <summary>Tells blocks what the level editor's inspector shows, and lets them ask it to refresh.</summary>
public static class Inspection
{
    static Inspection() => Application.Ended += static () => Shown = null;

    /// <summary>A changed value of the shown block affects what its other rows offer, so the inspector has to rebuild them.</summary>
    public static event Action? Outdated;

    /// <summary>Set by the inspector.</summary>
    public static SceneObject? Shown { get; set; }

    public static void Refresh(SceneObject block)
    {
        if (Shown == block) Outdated?.Invoke();
    }
}
