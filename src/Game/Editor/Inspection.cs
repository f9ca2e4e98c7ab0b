namespace Rollendra.Game.Editor;

/// <summary>What blocks know of the level editor's inspector, and what they may ask of it.</summary>
public static class Inspection
{
    static Inspection() => Application.Ended += static () => Shown = null;

    /// <summary>A value has changed what the shown block's other rows offer; the inspector has to show it anew.</summary>
    public static event Action? Outdated;

    /// <summary>Set by the inspector.</summary>
    public static SceneObject? Shown { get; set; }

    public static void Refresh(SceneObject block)
    {
        if (Shown == block) Outdated?.Invoke();
    }
}
