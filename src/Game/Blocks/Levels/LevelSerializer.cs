namespace Rollendra.Game.Blocks;

/// <summary>Turns live blocks back into the tree that levels store.</summary>
public sealed class LevelSerializer
{
    /// <summary>The tree of an object and all below it; null if the object is inactive.</summary>
    /// <param name="ignoreRoot">Leaves out the object itself, as levels and groups do with their own root.</param>
    public TreeNode<SerializedBlock>? Serialize(SceneObject current, bool ignoreRoot)
    {
        if (!ignoreRoot || current.GetComponent<Block>() is not { } block)
            return Serialize(current.Transform, persist: true, ignoreRoot);

        // A group or template is stored without its content. Here the root's content is wanted, so the root has no id for now.
        var id = block.ID;
        var isGroup = block.Group;
        block.ID = null;
        block.Group = false;
        try
        {
            return Serialize(current.Transform, persist: true, ignoreRoot);
        }
        finally
        {
            block.ID = id;
            block.Group = isGroup;
        }
    }

    /// <param name="persist">Whether an object that isn't a block is stored too.</param>
    private TreeNode<SerializedBlock>? Serialize(Transform current, bool persist, bool ignoreRoot)
    {
        if (!current.SceneObject.Active) return null;
        var block = current.GetComponent<Block>();
        if (block is { Group: true, ID: not null }) return new TreeNode<SerializedBlock>(CreateBlock(current));
        if ((!persist && block is null) || IsHelper(current.SceneObject)) return null;

        // Below a template, only blocks are stored: an author put them there. All other objects are parts of the template.
        var isTemplate = !ignoreRoot && block?.ID is not null;
        var node = new TreeNode<SerializedBlock>(ignoreRoot ? null : CreateBlock(current));
        for (var i = 0; i < current.ChildCount; i++)
            if (Serialize(current.GetChild(i), persist: !isTemplate, ignoreRoot: false) is { } child) node.Children.Add(child);
        return node;
    }

    /// <summary>Whether the object belongs to a block without being one, like the lines and points that the editor shows.</summary>
    public static bool IsHelper(SceneObject item) => item.GetComponent<Block>() is null && item.GetComponent<BlockContext>() is null
        && item.Transform.Parent?.GetComponent<BlockContext>() is not null;

    /// <summary>The stored form of a single object, without what is below it.</summary>
    public SerializedBlock CreateBlock(Transform child)
    {
        var stored = new SerializedBlock
        {
            Name = child.SceneObject.Name,
            GUID = child.GetComponent<BlockContext>()?.BlockGuidManager?.GetGuid(child.SceneObject),
        };
        if (child.GetComponent<Block>() is not { } block) return stored;

        stored.Group = block.Group;
        stored.ID = block.ID;
        Save(block, stored.Attributes);
        child.GetComponent<KeptTexts>()?.Restore(stored.Attributes);
        return stored;
    }

    /// <summary>Lets all fragments of the block write their attributes.</summary>
    public void Save(Block block, Dictionary<string, string> serializedBlock)
    {
        foreach (var fragment in block.SceneObject.GetComponents<IBlockFragment>()) fragment.Save(serializedBlock);
    }
}
