using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>A reference from an attribute of one block to another block, or to a component or trigger of it.</summary>
public sealed record BlockReference(BlockFragment Fragment, IBlockAttribute Attribute, SceneObject Target)
{
    /// <summary>The block with the attribute.</summary>
    public SceneObject Owner => Fragment.SceneObject;

    /// <summary>Returns all references that the attributes of the given blocks contain.</summary>
    public static IEnumerable<BlockReference> Among(IEnumerable<SceneObject> blocks) =>
        from block in blocks
        where block.IsAlive
        from fragment in block.GetComponents<BlockFragment>()
        from attribute in fragment.Attributes
        where !attribute.ReadOnly
        from target in TargetsOf(attribute.Value)
        where target is { IsAlive: true }
        select new BlockReference(fragment, attribute, target);

    public static IEnumerable<SceneObject?> TargetsOf(object? value) => value switch
    {
        SceneObject block => [block],
        SceneObject?[] blocks => blocks,
        Component { IsAlive: true } part => [part.SceneObject],
        ITrigger { Component: { IsAlive: true } fragment } => [fragment.SceneObject],
        _ => [],
    };

    public override string ToString() => $"{Owner.Name} - {Attribute.Name} - {Target.Name}";
}
