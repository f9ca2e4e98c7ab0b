namespace Rollendra.Game.Blocks;

/// <summary>A template of which blocks can be made.</summary>
/// <param name="path">Where it is registered: a folder and its id.</param>
public sealed class Prefab(string path)
{
    public string Path => path;

    public string Id => path[(path.IndexOf('/') + 1)..];

    /// <summary>What the template says about itself. That takes a sample, with all its meshes, so playing a level never asks.</summary>
    public Block Block => field ??= Sample();

    private Block Sample()
    {
        // Below an object that is off, the sample never wakes.
        var shelf = new SceneObject("Templates") { Active = false };
        try
        {
            return TemplateRegistry.Create(path, shelf.Transform).GetComponent<Block>() is { } block && block.ID == Id
                ? block
                : throw new InvalidOperationException($"Template [{path}] is no block with the id [{Id}].");
        }
        finally
        {
            EngineObject.DestroyNow(shelf);
        }
    }
}
