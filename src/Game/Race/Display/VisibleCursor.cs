namespace Rollendra.Game.Race;

/// <summary>Shows the mouse cursor while this object is active, although races hide it.</summary>
public sealed class VisibleCursor : Component
{
    /// <summary>Higher than the priority with which a race hides the cursor.</summary>
    private const int Priority = 2;

    protected override void OnEnable() => CursorManager.Instance?.Add(SceneObject, Priority, cursorVisble: true);

    protected override void OnDisable() => CursorManager.Instance?.Remove(SceneObject);
}
