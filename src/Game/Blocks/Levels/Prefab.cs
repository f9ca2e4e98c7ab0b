namespace Rollendra.Game.Blocks;

/// <summary>A template of which blocks can be made.</summary>
/// <param name="path">Where it is registered: a folder and its id.</param>
public sealed class Prefab(string path)
{
    public string Path => path;

    public string Id => path[(path.IndexOf('/') + 1)..];

    /// <summary>The template's description of itself. Only the editor reads it, since that builds a sample with all its meshes.</summary>
    public Block Block => field ??= BuildSample();

    /// <summary>Makes one block of the template, only to read how the template describes itself.</summary>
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
