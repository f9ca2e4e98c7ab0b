using System.Diagnostics.CodeAnalysis;
using Newtonsoft.Json;

namespace Rollendra.Game.Core;

/// <summary>A node of an ordered tree. Two trees are equal if they have the same shape and equal items.</summary>
[JsonConverter(typeof(TreeNodeJsonConverter))]
public class TreeNode<T>([AllowNull] T item, List<TreeNode<T>>? children) : IStoredTree
{
    public List<TreeNode<T>> Children = children ?? [];

    public TreeNode([AllowNull] T item) : this(item, null)
    {
    }

    /// <summary>Null in the root of a block tree.</summary>
    [AllowNull]
    public T Item { get; set; } = item!;

    /// <summary>All descendants. Each node comes after its own children.</summary>
    public List<TreeNode<T>> AllChildren
    {
        get
        {
            var all = new List<TreeNode<T>>();
            AddDescendantsTo(all);
            return all;
        }
    }

    public bool ShouldSerializeChildren() => Children.Count > 0;

    public TreeNode<T> AddChild([AllowNull] T item)
    {
        var child = new TreeNode<T>(item);
        Children.Add(child);
        return child;
    }

    /// <summary>Removes the first child that equals the node.</summary>
    public bool RemoveChild(TreeNode<T> node) => Children.Remove(node);

    /// <summary>
    /// Removes matching leaves below this node. Works from the bottom up: a matching node that loses all its children is a leaf then, and
    /// is removed too.
    /// </summary>
    /// <returns>Whether this node itself is a matching leaf now. It's up to the caller to remove it.</returns>
    public bool RemoveRecursive(Predicate<T> predicate)
    {
        var remaining = new List<TreeNode<T>>();
        foreach (var child in Children)
        {
            var isMatchingLeaf = child.RemoveRecursive(predicate);
            if (!isMatchingLeaf) remaining.Add(child);
        }

        Children = remaining;
        return predicate(Item) && Children.Count == 0;
    }

    /// <summary>Returns a copy of the tree without the descendants of matching nodes.</summary>
    public TreeNode<T> SkipBelow(Predicate<T> predicate) => Children.Count == 0 || predicate(Item)
        ? new TreeNode<T>(Item)
        : new TreeNode<T>(Item, [.. Children.Select(child => child.SkipBelow(predicate))]);

    /// <summary>Returns a copy with only the matching nodes. The parent of each node is its nearest matching ancestor.</summary>
    public TreeNode<T> Filter(Predicate<T> predicate)
    {
        if (!predicate(Item)) throw new ArgumentException("Cannot filter out root node.");
        return new TreeNode<T>(Item, [.. Filter(Children, predicate)]);
    }

    /// <summary>Returns the first match. Searches parents before their children.</summary>
    public TreeNode<T>? GetNode(T find) => GetNode(item => Equals(item, find));

    public TreeNode<T>? GetNode(Predicate<T> predicate)
    {
        if (predicate(Item)) return this;
        foreach (var child in Children)
            if (child.GetNode(predicate) is { } found) return found;
        return null;
    }

    public static bool operator ==(TreeNode<T>? a, TreeNode<T>? b) => ReferenceEquals(a, b) || (a is not null && a.Equals((object?)b));

    public static bool operator !=(TreeNode<T>? a, TreeNode<T>? b) => !(a == b);

    public override bool Equals(object? other) =>
        ReferenceEquals(this, other) || (other?.GetType() == GetType() && Equals((TreeNode<T>)other));

    public override int GetHashCode() =>
        Children.Aggregate(HashCode.Combine(Item, Children.Count), (hash, child) => HashCode.Combine(hash, child));

    public override string ToString() =>
        Children.Count == 0 ? $"Item: {Item}" : $"Item: {Item}, Children: {string.Join(",", Children)}";

    protected bool Equals(TreeNode<T> other) =>
        Children.SequenceEqual(other.Children) && EqualityComparer<T>.Default.Equals(Item, other.Item);

    object? IStoredTree.Item
    {
        get => Item;
        set => Item = (T?)value;
    }

    Type IStoredTree.ItemType => typeof(T);

    IEnumerable<IStoredTree> IStoredTree.Children => Children;

    IStoredTree IStoredTree.AddChild() => AddChild(default);

    /// <summary>Copies the matching nodes. A node that doesn't match is replaced by its matching descendants.</summary>
    private static IEnumerable<TreeNode<T>> Filter(List<TreeNode<T>> nodes, Predicate<T> predicate)
    {
        foreach (var node in nodes)
        {
            var matchingChildren = Filter(node.Children, predicate);
            if (predicate(node.Item))
            {
                yield return new TreeNode<T>(node.Item, [.. matchingChildren]);
                continue;
            }

            foreach (var match in matchingChildren) yield return match;
        }
    }

    private void AddDescendantsTo(List<TreeNode<T>> all)
    {
        foreach (var child in Children)
        {
            child.AddDescendantsTo(all);
            all.Add(child);
        }
    }
}
