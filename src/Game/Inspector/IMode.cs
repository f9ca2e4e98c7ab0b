namespace Rollendra.Game.Inspector;

/// <summary>A part of the inspector that shows one side of the selected object.</summary>
public interface IMode
{
    /// <param name="refresh">Rebuilds the whole panel, for example after a component was removed from the object.</param>
    void Inspect(SceneObject block, Action refresh);
}
