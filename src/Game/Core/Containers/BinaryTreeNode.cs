/*
 * Holds a mutable binary tree whose nodes compare by value: two are equal if their types, items
 * and whole subtrees match. Equality, hashing and AllChildren recurse through Left and Right, so
 * the links must not form a cycle.
 */
using Newtonsoft.Json;

namespace Rollendra.Game.Core;

/// <summary>A node with up to two children, such as a split in the editor's panel layout.</summary>
[method: JsonConstructor]
public class BinaryTreeNode<T>(T item, BinaryTreeNode<T>? left, BinaryTreeNode<T>? right)
{
    public BinaryTreeNode(T item) : this(item, null, null)
    {
    }

    public T Item { get; set; } = item;

    public BinaryTreeNode<T>? Left { get; set; } = left;

    public BinaryTreeNode<T>? Right { get; set; } = right;

    /// <summary>All descendants. Each node comes after its own children.</summary>
    [JsonIgnore]
    public List<BinaryTreeNode<T>> AllChildren
    {
        get
        {
            var all = new List<BinaryTreeNode<T>>();
            // If Left has one child A and Right has none, the result is A, Left, Right.
            foreach (var child in new[] { Left, Right })
                if (child is not null) all.AddRange([.. child.AllChildren, child]);
            return all;
        }
    }

    /// <summary>
    /// The cast selects the public override, which handles null and other types. The protected
    /// overload would dereference null.
    /// </summary>
    public static bool operator ==(BinaryTreeNode<T>? a, BinaryTreeNode<T>? b) =>
        ReferenceEquals(a, b) || (a is not null && a.Equals((object?)b));

    public static bool operator !=(BinaryTreeNode<T>? a, BinaryTreeNode<T>? b) => !(a == b);

    public override bool Equals(object? other) =>
        ReferenceEquals(this, other) || (other?.GetType() == GetType() && Equals((BinaryTreeNode<T>)other));

    /// <summary>
    /// Changes with the item or any descendant, so don't modify a node while it's a key in a hash
    /// table.
    /// </summary>
    public override int GetHashCode()
    {
        const int prime = 397;
        var hash = Item?.GetHashCode() ?? 0;
        hash = hash * prime ^ (Left?.GetHashCode() ?? 0);
        return hash * prime ^ (Right?.GetHashCode() ?? 0);
    }

    protected bool Equals(BinaryTreeNode<T> other) =>
        EqualityComparer<T>.Default.Equals(Item, other.Item) && Equals(Left, other.Left) && Equals(Right, other.Right);
}
