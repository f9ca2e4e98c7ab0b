/*
 * Links a tree in both directions: the constructor stores the finished children and points each
 * one back at this node, so trees are built from the leaves up. AllChildren then walks down and
 * GetParents walks up.
 */
namespace Rollendra.Game.Ui;

/// <summary>A node with an item. Sets itself as the parent of its children, and is collapsed by default.</summary>
public sealed class TreeViewNode<T> : ITreeViewNode<T>
{
    public TreeViewNode(T item, IEnumerable<ITreeViewNode<T>>? children = null)
    {
        Item = item;
        Children = [.. children ?? []];
        foreach (var child in Children) child.Parent = this;
    }

    public T Item { get; }

    public ITreeViewNode<T>? Parent { get; set; }

    public IReadOnlyList<ITreeViewNode<T>> Children { get; }

    public bool Collapsed { get; set; } = true;

    /// <summary>
    /// Lists each child directly before its own descendants: children A (with child A1) and B give
    /// A, A1, B.
    /// </summary>
    public IEnumerable<ITreeViewNode<T>> AllChildren => Children.SelectMany(child => child.AllChildren.Prepend(child));

    object? ITreeViewNode.Item => Item;

    ITreeViewNode? ITreeViewNode.Parent => Parent;

    IReadOnlyList<ITreeViewNode> ITreeViewNode.Children => Children;

    public IEnumerable<ITreeViewNode<T>> GetParents(bool includingMe)
    {
        // Goes from the nearest node up to the root.
        for (var node = includingMe ? this : Parent; node is not null; node = node.Parent) yield return node;
    }
}
