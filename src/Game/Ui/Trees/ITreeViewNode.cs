namespace Rollendra.Game.Ui;

/// <summary>A place in a tree, whatever it holds.</summary>
public interface ITreeViewNode
{
    object? Item { get; }

    ITreeViewNode? Parent { get; }

    IReadOnlyList<ITreeViewNode> Children { get; }

    bool Collapsed { get; set; }
}

/// <summary>A place in a tree of things of one type.</summary>
public interface ITreeViewNode<T> : ITreeViewNode
{
    new T Item { get; }

    new ITreeViewNode<T>? Parent { get; set; }

    new IReadOnlyList<ITreeViewNode<T>> Children { get; }

    /// <summary>Depth first, without the node itself.</summary>
    IEnumerable<ITreeViewNode<T>> AllChildren { get; }

    /// <summary>The nearest first.</summary>
    IEnumerable<ITreeViewNode<T>> GetParents(bool includingMe);
}
