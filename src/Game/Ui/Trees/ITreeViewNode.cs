namespace Rollendra.Game.Ui;

/// <summary>A node of a tree, whatever the type of its item.</summary>
public interface ITreeViewNode
{
    object? Item { get; }

    ITreeViewNode? Parent { get; }

    IReadOnlyList<ITreeViewNode> Children { get; }

    bool Collapsed { get; set; }
}

/// <summary>A node of a tree whose items have one type.</summary>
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
