namespace Rollendra.Game.Editor;

/// <summary>Something that the level editor draws for a component, shaped by named values.</summary>
public interface IGizmo
{
    /// <summary>A key that the gizmo doesn't know changes nothing.</summary>
    void SetParam(string key, object value);

    SceneObject GameObject { get; }
}
