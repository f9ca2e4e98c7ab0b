namespace Rollendra.Game.Inspector;

/// <summary>A part of the inspector, for example the one that shows the attributes of the selected object.</summary>
public interface IMode
{
    /// <param name="refresh">Rebuilds the whole panel, for example after a component was removed from the object.</param>
    void Inspect(SceneObject block, Action refresh);
}
