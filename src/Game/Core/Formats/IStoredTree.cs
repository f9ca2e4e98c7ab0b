namespace Rollendra.Game.Core;

/// <summary>Access to a tree's node for code that doesn't know the type of its items.</summary>
internal interface IStoredTree
{
    object? Item { get; set; }

    Type ItemType { get; }

    IEnumerable<IStoredTree> Children { get; }

    bool ShouldSerializeChildren();

    IStoredTree AddChild();
}
