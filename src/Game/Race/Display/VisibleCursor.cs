namespace Rollendra.Game.Race;

/// <summary>Shows the cursor, which a race hides, while this object is active, so that the mouse can press it.</summary>
public sealed class VisibleCursor : Component
{
    /// <summary>Higher than that of the race, which hides the cursor.</summary>
    private const int Priority = 2;

    protected override void OnEnable() => CursorManager.Instance?.Add(SceneObject, Priority, cursorVisble: true);

    protected override void OnDisable() => CursorManager.Instance?.Remove(SceneObject);
}
