namespace Rollendra.Game.Blocks;

/// <summary>A template from which blocks are created.</summary>
/// <param name="path">The template's path in the registry: a folder and its id.</param>
public sealed class Prefab(string path)
{
    public string Path => path;

    public string Id => path[(path.IndexOf('/') + 1)..];

    /// <summary>
    /// The template's name, category and other properties. In the game, only the editor reads it: the first use is slow, because it
    /// creates a sample block with all its meshes.
    /// </summary>
    public Block Block => field ??= BuildSample();

    /// <summary>Creates a block of the template to read its properties. They can still be read after the block is destroyed.</summary>
    private Block BuildSample()
    {
        // The parent is inactive, so that the sample never wakes.
        var inactiveParent = new SceneObject("Templates") { Active = false };
        try
        {
            var block = TemplateRegistry.Create(path, inactiveParent.Transform).GetComponent<Block>();
            return block?.ID == Id ? block : throw new InvalidOperationException($"Template [{path}] isn't a block with the id [{Id}].");
        }
        finally
        {
            EngineObject.DestroyNow(inactiveParent);
        }
    }
}
