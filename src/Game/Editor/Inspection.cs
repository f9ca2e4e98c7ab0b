namespace Rollendra.Game.Editor;

/// <summary>Connects blocks with the editor's inspector: they can check whether they are shown there, and request a refresh.</summary>
public static class Inspection
{
    static Inspection() => Application.Ended += static () => Shown = null;

    /// <summary>Raised when the inspector has to rebuild its rows, because a changed value affects other rows of the block.</summary>
    public static event Action? Outdated;

    /// <summary>The block that the inspector shows. Set by the inspector.</summary>
    public static SceneObject? Shown { get; set; }

    /// <summary>Updates the inspector if it shows this block.</summary>
    public static void Refresh(SceneObject block)
    {
        if (Shown == block) Outdated?.Invoke();
    }
}
