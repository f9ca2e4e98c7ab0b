namespace Rollendra.Game.Ui;

public interface ITreeViewNode
{
    object? Item { get; }

    ITreeViewNode? Parent { get; }

    IReadOnlyList<ITreeViewNode> Children { get; }

    bool Collapsed { get; set; }
}

public interface ITreeViewNode<T> : ITreeViewNode
{
    new T Item { get; }

    new ITreeViewNode<T>? Parent { get; set; }

    new IReadOnlyList<ITreeViewNode<T>> Children { get; }

    /// <summary>All descendants of the node, depth first.</summary>
    IEnumerable<ITreeViewNode<T>> AllChildren { get; }

    /// <summary>Returns the ancestors, from the direct parent (or the node itself) up to the root.</summary>
    IEnumerable<ITreeViewNode<T>> GetParents(bool includingMe);
}
