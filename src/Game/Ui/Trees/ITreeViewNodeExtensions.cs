namespace Rollendra.Game.Ui;

public static class ITreeViewNodeExtensions
{
    /// <summary>Returns the given nodes, followed by all their descendants.</summary>
    public static IEnumerable<ITreeViewNode<T>> AllChildren<T>(this IEnumerable<ITreeViewNode<T>> nodes)
    {
        var tops = nodes.ToList();
        return tops.Concat(tops.SelectMany(node => node.AllChildren));
    }
}
