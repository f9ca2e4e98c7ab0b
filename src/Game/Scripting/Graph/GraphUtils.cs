namespace Rollendra.Game.Scripting;

/// <summary>Depth-first searches in graphs. They aren't recursive, because long scripts would overflow the stack.</summary>
public static class GraphUtils
{
    /// <summary>
    /// Returns all items that can be reached from the source, in depth-first order. The source itself is only included if it's part of a
    /// loop.
    /// </summary>
    public static List<T> GetConnected<T>(T source, Func<T, IEnumerable<T>> getConnections)
    {
        var found = new List<T>();
        var visited = new HashSet<T>();

        // Push the connections in reverse order, so that the first one is visited first.
        var pending = new Stack<T>(getConnections(source).Reverse());
        while (pending.TryPop(out var item))
        {
            if (!visited.Add(item)) continue;
            found.Add(item);
            foreach (var next in getConnections(item).Reverse()) pending.Push(next);
        }

        return found;
    }

    public static List<T> GetNodesInGraph<T>(T source, Func<T, IEnumerable<T>> getConnections) =>
        [source, .. GetConnected(source, getConnections)];

    /// <summary>Sorts the items topologically: dependencies come first. Adds those that are missing in the source.</summary>
    public static List<T> Sort<T>(IEnumerable<T> source, Func<T, IEnumerable<T>> getDependencies) where T : notnull
    {
        var sorted = new List<T>();

        // True while the dependencies of an item are being visited, false when the item has been added to the result.
        var inProgress = new Dictionary<T, bool>();
        var waiting = new Stack<(T Item, IEnumerator<T> Dependencies)>();
        foreach (var item in source)
        {
            Visit(item);
            while (waiting.TryPeek(out var top))
            {
                if (top.Dependencies.MoveNext())
                {
                    Visit(top.Dependencies.Current);
                    continue;
                }

                waiting.Pop();
                inProgress[top.Item] = false;
                sorted.Add(top.Item);
            }
        }

        return sorted;

        void Visit(T item)
        {
            var isNew = inProgress.TryAdd(item, true);
            if (isNew) waiting.Push((item, getDependencies(item).GetEnumerator()));
            else if (inProgress[item]) throw new ArgumentException("Cyclic dependency found.");
        }
    }
}
