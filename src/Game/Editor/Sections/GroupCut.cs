using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>
/// For a container that becomes a group: decides which of its data go into the group's definition, and which stay with the placed group. A
/// definition stores nothing about its root, and can't refer to blocks outside.
/// </summary>
public sealed class GroupCut
{
    private const string PositionKey = "transform_0_position";

    private readonly SceneObject container;
    private readonly ExposeFragment? expose;
    private readonly List<BlockReference> references;

    /// <summary>
    /// Whether the container and its blocks refer to each other, as in a lift that starts when somebody enters it. If so, the container
    /// itself becomes a block of the group.
    /// </summary>
    private readonly bool isTied;

    /// <param name="guids">The GUIDs of the open section.</param>
    public GroupCut(SceneObject container, BlockGuidManager guids)
    {
        this.container = container;
        expose = ExposeFragment.Of(container);
        references = BlockReference.Among(guids.GameObjects).ToList();
        isTied = !Block.IsContainer(container) || expose?.Offers(container) == true || references.Exists(IsBetweenContainerAndItsBlocks);
        Lost = references.FindAll(IsLost);
    }

    /// <summary>The connections that neither the group nor the level could keep.</summary>
    public List<BlockReference> Lost { get; }

    /// <summary>Returns the tree for the group's definition, or null if the container is inactive.</summary>
    public TreeNode<SerializedBlock>? SerializeContent(LevelSerializer serializer)
    {
        var tree = SerializeWithoutOuterReferences(serializer);
        if (tree is null) return null;

        var becomesInnerBlock = tree.Children.Count > 0 && (isTied || expose?.SceneObject == container);
        if (!becomesInnerBlock)
        {
            KeepOnly(tree.Item, static key => !key.StartsWith("transform_", StringComparison.Ordinal));
            return tree;
        }

        // The new root is empty, since the definition stores nothing about it.
        KeepOnly(tree.Item, IsForDefinition);
        return new TreeNode<SerializedBlock>(null, [tree]);
    }

    /// <summary>Turns the container's record into that of the placed group.</summary>
    public SerializedBlock TurnIntoPlacedGroup(SerializedBlock stored, BlockGroup definition)
    {
        KeepOnly(stored, key => !IsForDefinition(key));
        stored.Name = definition.Name;
        stored.ID = definition.Id;
        stored.Group = true;
        return stored;
    }

    /// <summary>
    /// The definition can't refer to blocks outside the group. If the group exposes such a reference as its own attribute, the placed group
    /// gets it.
    /// </summary>
    public void ConnectExposedReferences(SceneObject placed)
    {
        foreach (var (id, attribute, _, _) in expose?.GenerateAttributes() ?? [])
        {
            // A list may also hold blocks of the group, to which the placed group can't refer.
            if (attribute.Value is SceneObject?[]) continue;

            var leadsOutside = BlockReference.TargetsOf(attribute.Value).Any(target => !GoesIntoGroup(target!));
            if (leadsOutside) placed.GetComponent<ConnectorFragment>()?.Find(id)?.Value = attribute.Value;
        }
    }

    /// <summary>
    /// Leaves out references to blocks that the group's definition won't contain. A single block keeps its references, because its card
    /// belongs to the same level.
    /// </summary>
    private TreeNode<SerializedBlock>? SerializeWithoutOuterReferences(LevelSerializer serializer)
    {
        var outerReferences = Block.IsContainer(container)
            ? references.FindAll(reference => GoesIntoGroup(reference.Owner) && !GoesIntoGroup(reference.Target))
            : [];
        var originalValues = outerReferences.Select(reference => reference.Attribute).Distinct()
            .Select(attribute => (Attribute: attribute, attribute.Value)).ToList();
        try
        {
            foreach (var (attribute, value) in originalValues)
                attribute.Value = value is SceneObject?[] list ? Array.ConvertAll(list, NullIfOutside) : null;
            return serializer.Serialize(container, ignoreRoot: false);
        }
        finally
        {
            foreach (var (attribute, value) in originalValues) attribute.Value = value;
        }

        SceneObject? NullIfOutside(SceneObject? item) => item is { IsAlive: true } && GoesIntoGroup(item) ? item : null;
    }

    /// <summary>Whether an attribute of the container goes into the group's definition. The others stay with the placed group.</summary>
    private bool IsForDefinition(string key) => isTied ? key != PositionKey : key.StartsWith("expose_", StringComparison.Ordinal);

    private static void KeepOnly(SerializedBlock block, Predicate<string> isKept)
    {
        foreach (var key in block.Attributes.Keys.Where(key => !isKept(key)).ToList()) block.Attributes.Remove(key);
    }

    private bool IsBetweenContainerAndItsBlocks(BlockReference reference) =>
        (reference.Owner == container && IsInside(reference.Target)) || (reference.Target == container && IsInside(reference.Owner));

    private bool IsLost(BlockReference reference)
    {
        // References to the container will lead to the placed group. Those to its triggers and parts are lost if it goes into the group.
        if (reference.Target == container && !GoesIntoGroup(reference.Owner))
            return isTied && reference.Attribute.Value is not (SceneObject or SceneObject?[]);

        var isCut = GoesIntoGroup(reference.Owner) != GoesIntoGroup(reference.Target);
        return isCut && !IsOffered(reference);
    }

    /// <summary>Lists don't count, because they may also hold blocks of the group, to which the placed group can't refer.</summary>
    private bool IsOffered(BlockReference reference) =>
        expose is not null && GoesIntoGroup(reference.Owner) && reference.Attribute.Value is not SceneObject?[]
        && (expose.Offers(reference.Owner, reference.Fragment.KeyOf(reference.Attribute))
            || (reference.Fragment as ConnectorFragment)?.Target == expose);

    private bool GoesIntoGroup(SceneObject item) => item == container ? isTied : IsInside(item);

    private bool IsInside(SceneObject item) => item != container && item.Transform.IsChildOf(container.Transform);
}
