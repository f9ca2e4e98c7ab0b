namespace Rollendra.Game.Blocks;

/// <summary>Turns live blocks back into the tree that levels store.</summary>
public sealed class LevelSerializer
{
    /// <summary>Returns the tree of an object and all below it; null if the object is inactive.</summary>
    /// <param name="ignoreRoot">Stores only what is below the object. The tree's root then has no item, as in levels and groups.</param>
    public TreeNode<SerializedBlock>? Serialize(SceneObject current, bool ignoreRoot)
    {
        if (!ignoreRoot || current.GetComponent<Block>() is not { } block)
            return Serialize(current.Transform, storesPlainObjects: true, ignoreRoot);

        // Groups and templates are stored without their content. Turn the root into a container meanwhile, so that its content is stored.
        var id = block.ID;
        var isGroup = block.Group;
        block.ID = null;
        block.Group = false;
        try
        {
            return Serialize(current.Transform, storesPlainObjects: true, ignoreRoot);
        }
        finally
        {
            block.ID = id;
            block.Group = isGroup;
        }
    }

    /// <param name="storesPlainObjects">Whether the object is also stored if it isn't a block.</param>
    /// <param name="ignoreRoot">Whether the tree's root has no item, and only the content of the object is stored.</param>
    private TreeNode<SerializedBlock>? Serialize(Transform current, bool storesPlainObjects, bool ignoreRoot)
    {
        if (!current.SceneObject.Active) return null;
        var block = current.GetComponent<Block>();
        if (block is { Group: true, ID: not null }) return new TreeNode<SerializedBlock>(CreateBlock(current));
        if ((!storesPlainObjects && block is null) || IsHelper(current.SceneObject)) return null;

        // Below a template, only blocks are stored, since they were added by an author. All other objects are parts of the template.
        var storesPlainChildren = ignoreRoot || block?.ID is null;
        var node = new TreeNode<SerializedBlock>(ignoreRoot ? null : CreateBlock(current));
        for (var i = 0; i < current.ChildCount; i++)
            if (Serialize(current.GetChild(i), storesPlainChildren, ignoreRoot: false) is { } child) node.Children.Add(child);
        return node;
    }

    /// <summary>Whether the object belongs to a block without being one, like the lines and points that the editor shows.</summary>
    public static bool IsHelper(SceneObject item) => item.GetComponent<Block>() is null && item.GetComponent<BlockContext>() is null
        && item.Transform.Parent?.GetComponent<BlockContext>() is not null;

    /// <summary>Returns the stored form of a single object, without its children.</summary>
    public SerializedBlock CreateBlock(Transform item)
    {
        var stored = new SerializedBlock
        {
            Name = item.SceneObject.Name,
            GUID = item.GetComponent<BlockContext>()?.BlockGuidManager?.GetGuid(item.SceneObject),
        };
        if (item.GetComponent<Block>() is not { } block) return stored;

        stored.Group = block.Group;
        stored.ID = block.ID;
        Save(block, stored.Attributes);
        // Adds the attributes from the level's file that the block couldn't load.
        item.GetComponent<KeptTexts>()?.Restore(stored.Attributes);
        return stored;
    }

    public void Save(Block block, Dictionary<string, string> attributes)
    {
        foreach (var fragment in block.SceneObject.GetComponents<IBlockFragment>()) fragment.Save(attributes);
    }
}
