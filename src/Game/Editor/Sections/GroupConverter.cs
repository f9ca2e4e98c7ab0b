using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>
/// Turns a container with blocks into a group. Decides which data are stored in the group's definition (its entry in the palette), and
/// which with the placed instance. The definition can't contain attributes of its root object, or references to blocks outside the group.
/// </summary>
public sealed class GroupConverter
{
    private const string PositionKey = "transform_0_position";

    private readonly SceneObject container;

    /// <summary>Lists the attributes of inner blocks that the group exposes as its own. Null if there are none.</summary>
    private readonly ExposeFragment? exposeFragment;

    /// <summary>All references between blocks of the open section.</summary>
    private readonly List<BlockReference> references;

    /// <summary>
    /// Whether the container itself becomes a block in the group, and not only the blocks in it. Necessary if its own attributes are
    /// exposed, or if it and its blocks refer to each other. Also set for a single block.
    /// </summary>
    private readonly bool isContainerInGroup;

    /// <param name="container">The container. A single block is accepted too: it's stored without its position, rotation and scale.</param>
    /// <param name="guids">The GUIDs of the open section.</param>
    public GroupConverter(SceneObject container, BlockGuidManager guids)
    {
        this.container = container;
        exposeFragment = ExposeFragment.Of(container);
        references = BlockReference.Among(guids.GameObjects).ToList();
        isContainerInGroup = !Block.IsContainer(container)
            || exposeFragment?.Exposes(container) == true
            || references.Exists(IsBetweenContainerAndItsBlocks);
        Lost = references.FindAll(IsLost);
    }

    /// <summary>References that can be stored neither in the group's definition nor with the placed group.</summary>
    public List<BlockReference> Lost { get; }

    /// <summary>Returns the block tree for the group's definition, or null if the container is inactive.</summary>
    public TreeNode<SerializedBlock>? SerializeContent(LevelSerializer serializer)
    {
        var tree = SerializeWithoutOuterReferences(serializer);
        if (tree is null) return null;

        // The root of a group's definition can't have attributes. If some of the container's have to be stored, put the container below a
        // new root.
        var needsNewRoot = tree.Children.Count > 0 && (isContainerInGroup || exposeFragment?.SceneObject == container);
        if (needsNewRoot)
        {
            KeepOnly(tree.Item, IsForDefinition);
            return new TreeNode<SerializedBlock>(null, [tree]);
        }

        KeepOnly(tree.Item, static key => !key.StartsWith("transform_", StringComparison.Ordinal));
        return tree;
    }

    /// <summary>Converts the container's stored data to those of the placed group.</summary>
    public SerializedBlock TurnIntoPlacedGroup(SerializedBlock stored, BlockGroup definition)
    {
        KeepOnly(stored, key => !IsForDefinition(key));
        stored.Name = definition.Name;
        stored.ID = definition.Id;
        stored.Group = true;
        return stored;
    }

    /// <summary>
    /// Restores references from the group to blocks outside. The definition can't store them, but the placed group can, as values of its
    /// exposed attributes.
    /// </summary>
    public void ConnectExposedReferences(SceneObject placed)
    {
        foreach (var exposed in exposeFragment?.GenerateAttributes() ?? [])
        {
            var attribute = exposed.Attribute;

            // Skip lists of blocks. They may also contain blocks inside the group, which the placed group can't refer to.
            if (attribute.Value is SceneObject?[]) continue;

            var refersToOutside = BlockReference.TargetsOf(attribute.Value).Any(target => !GoesIntoGroup(target!));
            if (!refersToOutside) continue;

            var placedAttribute = placed.GetComponent<ConnectorFragment>()?.Find(exposed.Id);
            placedAttribute?.Value = attribute.Value;
        }
    }

    /// <summary>Serializes the container. Temporarily removes references to blocks outside the group.</summary>
    private TreeNode<SerializedBlock>? SerializeWithoutOuterReferences(LevelSerializer serializer)
    {
        // A single block can keep its references: its palette entry belongs to the same level, where the other blocks exist.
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

    /// <summary>Whether an attribute of the container is stored in the group's definition, and not with the placed group.</summary>
    private bool IsForDefinition(string key) =>
        isContainerInGroup ? key != PositionKey : key.StartsWith("expose_", StringComparison.Ordinal);

    private static void KeepOnly(SerializedBlock block, Predicate<string> isKept)
    {
        foreach (var key in block.Attributes.Keys.Where(key => !isKept(key)).ToList()) block.Attributes.Remove(key);
    }

    private bool IsBetweenContainerAndItsBlocks(BlockReference reference) =>
        (reference.Owner == container && IsInside(reference.Target)) || (reference.Target == container && IsInside(reference.Owner));

    private bool IsLost(BlockReference reference)
    {
        // References to the container are redirected to the placed group. References to its components and triggers are lost if these
        // become part of a block inside the group.
        if (reference.Target == container && !GoesIntoGroup(reference.Owner))
        {
            var refersToWholeBlock = reference.Attribute.Value is SceneObject or SceneObject?[];
            return isContainerInGroup && !refersToWholeBlock;
        }

        var crossesGroupBoundary = GoesIntoGroup(reference.Owner) != GoesIntoGroup(reference.Target);
        return crossesGroupBoundary && !IsExposed(reference);
    }

    /// <summary>Whether the placed group can store a reference, because it exposes the attribute. It can't store lists of blocks.</summary>
    private bool IsExposed(BlockReference reference)
    {
        var isList = reference.Attribute.Value is SceneObject?[];
        if (exposeFragment is null || isList || !GoesIntoGroup(reference.Owner)) return false;
        if (exposeFragment.Exposes(reference.Owner, reference.Fragment.KeyOf(reference.Attribute))) return true;

        // If the container has no ExposeFragment of its own, it uses that of a group inside it, and exposes the same attributes.
        return (reference.Fragment as ConnectorFragment)?.Target == exposeFragment;
    }

    private bool GoesIntoGroup(SceneObject item) => item == container ? isContainerInGroup : IsInside(item);

    private bool IsInside(SceneObject item) => item != container && item.Transform.IsChildOf(container.Transform);
}
