namespace Rollendra.Game.Ui;

/// <summary>Walks over several trees at once.</summary>
public static class ITreeViewNodeExtensions
{
    /// <summary>The nodes themselves, and then all that lies below each of them.</summary>
    public static IEnumerable<ITreeViewNode<T>> AllChildren<T>(this IEnumerable<ITreeViewNode<T>> nodes)
    {
        var tops = nodes.ToList();
        return tops.Concat(tops.SelectMany(node => node.AllChildren));
    }
}
