namespace Rollendra.Game.Inspector;

/// <summary>A part of the inspector that shows one side of the selected object.</summary>
public interface IMode
{
    /// <param name="refresh">Builds the whole panel anew, for when the object has got or lost something.</param>
    void Inspect(SceneObject block, Action refresh);
}
