namespace Rollendra.Game.Blocks;

/// <summary>Creates the objects of a stored tree, each with its name, parent and GUID, but without loading any attributes.</summary>
/// <param name="forEditor">
/// Creates all blocks of the tree even if the budget is used up. Otherwise, saving would lose some of them. Only placed groups that don't
/// fit are left empty, since they are saved all the same.
/// </param>
internal sealed class LevelBuild(IBlockProvider blockProvider, ILogger logger, bool forEditor)
{
    private readonly LevelBudget budget = LevelBudget.Current;
    private readonly Dictionary<TreeNode<SerializedBlock>, int> sizes = new(ReferenceEqualityComparer.Instance);

    /// <summary>The budget that a block of each template needs, by template id. Measured when its first block is created.</summary>
    private readonly Dictionary<string, BlockWeight> weights = [];

    /// <summary>The trees that are being built: the level's, and those of the placed groups that contain the current node.</summary>
    private readonly List<TreeNode<SerializedBlock>> treesBeingBuilt = [];
    private int depth;

    /// <summary>How many nodes of these trees are still to be created. A placed group must leave enough of the budget for them.</summary>
    private int remainingNodes;

    /// <summary>The stored block that each object was built from.</summary>
    public OrderedDictionary<SceneObject, SerializedBlock> Nodes { get; } = [];

    public SceneObject Build(TreeNode<SerializedBlock> tree, BlockGuidManager guidManager, ResourceManager resourceManager) =>
        BuildTree(tree, guidManager, resourceManager, null, null);

    private SceneObject BuildTree(
        TreeNode<SerializedBlock> tree, BlockGuidManager guidManager, ResourceManager resourceManager, Transform? parent,
        SerializedBlock? group)
    {
        treesBeingBuilt.Add(tree);
        remainingNodes += CountBelow(tree);
        var root = buildBlock(tree, guidManager, resourceManager, parent, group);
        treesBeingBuilt.RemoveAt(treesBeingBuilt.Count - 1);
        return root;
    }

    /// <param name="group">
    /// The placed group, if the node is the root of its definition; otherwise null. Both become the same object, which
    /// <see cref="Nodes"/> only maps to the placed group.
    /// </param>
    private SceneObject buildBlock(
        TreeNode<SerializedBlock> node, BlockGuidManager guidManager, ResourceManager resourceManager, Transform? parent,
        SerializedBlock? group = null)
    {
        var item = Create(node.Item, resourceManager, parent);

        // All blocks of one template need the same share of the budget, so only the first is measured.
        if (node.Item is { Group: false, ID: { } id } && !weights.ContainsKey(id)) weights[id] = BlockWeight.Of(item);
        WeightOf(node.Item).ReserveFor(item);

        var context = item.GetOrAddComponent<BlockContext>();
        context.ResourceManager = resourceManager;
        context.BlockGuidManager = guidManager;
        context.Logger = logger;

        // The root of a placed group gets the name that the group has in the level.
        var nameSource = group ?? node.Item;
        if (nameSource is not null) item.Name = nameSource.Name ?? "";
        if (group is null && node.Item is { } stored)
        {
            item.Transform.LocalScale = Vector3.One;
            Nodes.Add(item, stored);
        }

        AssignGuid(item, node.Item?.GUID, guidManager);

        depth++;
        foreach (var child in node.Children)
        {
            remainingNodes--;

            // The editor needs all blocks. Otherwise, saving would lose those that don't fit.
            if (forEditor || WeightOf(child.Item).FitsOrReports(child.Item?.Name ?? "NoItem"))
                buildBlock(child, guidManager, resourceManager, item.Transform);
        }

        depth--;
        return item;
    }

    /// <summary>A block counts as one object until the first block of its template is measured.</summary>
    private BlockWeight WeightOf(SerializedBlock? stored) =>
        stored is { Group: false, ID: { } id } && weights.TryGetValue(id, out var weight) ? weight : new BlockWeight(1);

    /// <summary>The number of nodes in the tree, without its root.</summary>
    private int CountBelow(TreeNode<SerializedBlock> tree)
    {
        if (sizes.TryGetValue(tree, out var cached)) return cached;
        var count = 0;
        var waiting = new Stack<TreeNode<SerializedBlock>>(tree.Children);
        while (waiting.TryPop(out var node))
        {
            count++;
            foreach (var child in node.Children) waiting.Push(child);
        }

        return sizes[tree] = count;
    }

    private SceneObject Create(SerializedBlock? stored, ResourceManager resourceManager, Transform? parent)
    {
        if (stored is null) return new SceneObject("NoItem", parent);
        if (stored.Group) return CreateGroup(stored, resourceManager, parent);
        if (stored.ID is null) return CreateContainer(parent);
        if (LevelDeserializer.Prefabs.TryGetValue(stored.ID, out var template)) return TemplateRegistry.Create(template.Path, parent);
        return CreateMissing(stored.ID, stored, parent);
    }

    /// <summary>Builds the content of a placed group, or a placeholder if the group can't be built.</summary>
    private SceneObject CreateGroup(SerializedBlock stored, ResourceManager resourceManager, Transform? parent)
    {
        if (blockProvider.GetGroup(stored.ID ?? "") is not { Block: { } content } group)
            return Report($"Group [{stored.ID}] does not exist.", stored, new SceneObject("Missing", parent));
        if (treesBeingBuilt.Exists(tree => ReferenceEquals(tree, content)))
            return Report($"Group [{stored.ID}] contains itself.", stored, new SceneObject("Missing", parent));
        if (depth > LevelSizeCheck.MaxDepth)
            return Report($"Group [{stored.ID}] is nested too deep in other groups.", stored, new SceneObject("Missing", parent));

        // Leave the group out if the rest of the level wouldn't fit any more.
        var groupSize = 1 + CountBelow(content);
        if (!budget.AllowsOrReports(BudgetKind.Objects, remainingNodes + groupSize, stored.ID ?? ""))
            return new SceneObject("Missing", parent);
        return BuildTree(content, new BlockGuidManager(), group.Resource ?? resourceManager, parent, stored);
    }

    private static SceneObject CreateContainer(Transform? parent)
    {
        var container = new SceneObject("Container", parent);
        container.AddComponent<Block>();
        container.AddComponent<TransformFragment>();
        return container;
    }

    /// <summary>The placeholder keeps the block's position and id, so that nothing is lost when the level is saved.</summary>
    private SceneObject CreateMissing(string id, SerializedBlock stored, Transform? parent)
    {
        var missing = CreateContainer(parent);
        missing.GetComponent<Block>()!.ID = id;
        missing.AddComponent<MissingTemplate>();
        return Report($"Prefab not found for [{id}]", stored, missing);
    }

    /// <summary>Reports why a block can't be built, and returns the placeholder, which gets the block's name.</summary>
    private SceneObject Report(string message, SerializedBlock stored, SceneObject placeholder)
    {
        placeholder.Name = stored.Name ?? "";
        logger.LogError($"{message} ({LevelDeserializer.GetPath(placeholder)})");
        return placeholder;
    }

    /// <summary>Gives the object its stored GUID or, if it has none or another object has the same, a new one.</summary>
    private void AssignGuid(SceneObject item, string? storedGuid, BlockGuidManager guidManager)
    {
        if (!string.IsNullOrEmpty(storedGuid))
        {
            try
            {
                guidManager.SetGuid(storedGuid, item);
                return;
            }
            catch (ArgumentException error)
            {
                logger.LogError(error, $"Unable to set GUID ({LevelDeserializer.GetPath(item)})");
            }
        }

        guidManager.Register(item);
    }
}
