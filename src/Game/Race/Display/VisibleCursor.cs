namespace Rollendra.Game.Race;

/// <summary>Shows the cursor while it is active: the mouse has something to press, though the race hides it.</summary>
public sealed class VisibleCursor : Component
{
    /// <summary>More important than the race.</summary>
    private const int Priority = 2;

    protected override void OnEnable() => CursorManager.Instance?.Add(SceneObject, Priority, cursorVisble: true);

    protected override void OnDisable() => CursorManager.Instance?.Remove(SceneObject);
}
