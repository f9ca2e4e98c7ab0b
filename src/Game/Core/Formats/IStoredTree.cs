namespace Rollendra.Game.Core;

/// <summary>A node of a tree, whatever its items are.</summary>
internal interface IStoredTree
{
    object? Item { get; set; }

    Type ItemType { get; }

    IEnumerable<IStoredTree> Children { get; }

    bool ShouldSerializeChildren();

    IStoredTree AddChild();
}
