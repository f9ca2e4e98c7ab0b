using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>
/// Says what of a container goes into the group that is made of it, and what stays with the placed group. A group stores nothing of its
/// root, and knows no block outside.
/// </summary>
public sealed class GroupCut
{
    private const string Place = "transform_0_position";

    private readonly SceneObject container;
    private readonly ExposeFragment? expose;
    private readonly List<BlockReference> references;

    /// <summary>
    /// The container and its blocks refer to each other, as in a lift that starts when somebody enters it. Then it goes in as a whole.
    /// </summary>
    private readonly bool isTied;

    /// <param name="guids">Of the open section.</param>
    public GroupCut(SceneObject container, BlockGuidManager guids)
    {
        this.container = container;
        expose = ExposeFragment.Of(container);
        references = BlockReference.Among(guids.GameObjects).ToList();
        isTied = !Block.IsContainer(container) || expose?.Offers(container) == true
            || references.Exists(reference => (reference.Owner == container && IsInside(reference.Target))
                || (reference.Target == container && IsInside(reference.Owner)));
        Lost = references.FindAll(IsLost);
    }

    /// <summary>The connections that neither the group nor the level could keep.</summary>
    public List<BlockReference> Lost { get; }

    /// <summary>The definition's tree; nothing when the container is switched off.</summary>
    public TreeNode<SerializedBlock>? TakeContent(LevelSerializer serializer)
    {
        if (SerializeAlone(serializer) is not { } tree) return null;
        if (tree.Children.Count == 0 || !(isTied || expose?.SceneObject == container))
        {
            Keep(tree.Item, static key => !key.StartsWith("transform_", StringComparison.Ordinal));
            return tree;
        }

        Keep(tree.Item, key => isTied ? key != Place : key.StartsWith("expose_", StringComparison.Ordinal));
        return new TreeNode<SerializedBlock>(null, [tree]);
    }

    /// <summary>Turns the container's record into that of the placed group.</summary>
    public SerializedBlock TakeRoot(SerializedBlock stored, BlockGroup definition)
    {
        Keep(stored, key => isTied ? key == Place : !key.StartsWith("expose_", StringComparison.Ordinal));
        stored.Name = definition.Name;
        stored.ID = definition.Id;
        stored.Group = true;
        return stored;
    }

    /// <summary>What the group offers may lead out of it, since each placed group has its own value for that.</summary>
    public void ConnectOffers(SceneObject placed)
    {
        foreach (var (id, attribute, _, _) in expose?.GenerateAttributes() ?? [])
            if (attribute.Value is not SceneObject?[] && BlockReference.TargetsOf(attribute.Value).Any(target => !GoesIn(target!)))
                placed.GetComponent<ConnectorFragment>()?.Find(id)?.Value = attribute.Value;
    }

    /// <summary>
    /// The definition must not name blocks that it doesn't have. The card of a single block may: it stands for one of its level.
    /// </summary>
    private TreeNode<SerializedBlock>? SerializeAlone(LevelSerializer serializer)
    {
        var waysOut = references.Where(reference => Block.IsContainer(container) && GoesIn(reference.Owner) && !GoesIn(reference.Target))
            .Select(reference => reference.Attribute).Distinct().Select(attribute => (Attribute: attribute, attribute.Value)).ToList();
        try
        {
            foreach (var (attribute, value) in waysOut)
                attribute.Value = value is SceneObject?[] list ? Array.ConvertAll(list, Within) : null;
            return serializer.Serialize(container, ignoreRoot: false);
        }
        finally
        {
            foreach (var (attribute, value) in waysOut) attribute.Value = value;
        }

        SceneObject? Within(SceneObject? item) => item is { IsAlive: true } && GoesIn(item) ? item : null;
    }

    private static void Keep(SerializedBlock block, Predicate<string> isKept)
    {
        foreach (var key in block.Attributes.Keys.Where(key => !isKept(key)).ToList()) block.Attributes.Remove(key);
    }

    private bool IsLost(BlockReference reference)
    {
        // What leads to the container leads to the placed group from now on. Its triggers and parts go where the container goes.
        if (reference.Target == container && !GoesIn(reference.Owner))
            return isTied && reference.Attribute.Value is not (SceneObject or SceneObject?[]);
        return GoesIn(reference.Owner) != GoesIn(reference.Target) && !IsOffered(reference);
    }

    /// <summary>A list may hold blocks from inside too, whom the placed group can't name.</summary>
    private bool IsOffered(BlockReference reference) =>
        expose is not null && GoesIn(reference.Owner) && reference.Attribute.Value is not SceneObject?[]
        && (expose.Offers(reference.Owner, reference.Fragment.KeyOf(reference.Attribute))
            || (reference.Fragment as ConnectorFragment)?.Target == expose);

    private bool GoesIn(SceneObject item) => item == container ? isTied : IsInside(item);

    private bool IsInside(SceneObject item) => item != container && item.Transform.IsChildOf(container.Transform);
}
