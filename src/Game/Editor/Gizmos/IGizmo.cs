namespace Rollendra.Game.Editor;

/// <summary>A shape that the level editor draws for a component, such as a line or a circle.</summary>
public interface IGizmo
{
    /// <summary>Sets a parameter such as "color" or "radius". Unknown keys are ignored.</summary>
    void SetParam(string key, object value);

    SceneObject GameObject { get; }
}
