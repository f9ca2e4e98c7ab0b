/*
 * Lets TreeNodeJsonConverter fill and walk a tree without knowing its item type.
 */
namespace Rollendra.Game.Core;

/// <summary>Non-generic interface of <see cref="TreeNode{T}"/>.</summary>
internal interface IStoredTree
{
    object? Item { get; set; }

    Type ItemType { get; }

    IEnumerable<IStoredTree> Children { get; }

    bool ShouldSerializeChildren();

    IStoredTree AddChild();
}
