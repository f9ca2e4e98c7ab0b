namespace Rollendra.Game.Scripting;

/// <summary>Walks through graphs, depth first, with a stack of its own: a script may be one chain that is too long for recursion.</summary>
public static class GraphUtils
{
    /// <summary>
    /// Returns everything that can be reached from the source, in the order in which it's found. The source itself is only included if a
    /// way leads back to it.
    /// </summary>
    public static List<T> GetConnected<T>(T source, Func<T, IEnumerable<T>> getConnections)
    {
        var met = new List<T>();
        var visited = new HashSet<T>();
        var open = new Stack<T>(getConnections(source).Reverse());
        while (open.TryPop(out var item))
        {
            if (!visited.Add(item)) continue;
            met.Add(item);
            foreach (var next in getConnections(item).Reverse()) open.Push(next);
        }

        return met;
    }

    public static List<T> GetNodesInGraph<T>(T source, Func<T, IEnumerable<T>> getConnections) =>
        [source, .. GetConnected(source, getConnections)];

    /// <summary>The items and all they depend on, each once and after its dependencies.</summary>
    public static List<T> Sort<T>(IEnumerable<T> source, Func<T, IEnumerable<T>> getDependencies) where T : notnull
    {
        var sorted = new List<T>();
        var inProgress = new Dictionary<T, bool>();
        var open = new Stack<(T Item, IEnumerator<T> Dependencies)>();
        foreach (var item in source)
        {
            Visit(item);
            while (open.TryPeek(out var top))
            {
                if (top.Dependencies.MoveNext())
                {
                    Visit(top.Dependencies.Current);
                    continue;
                }

                open.Pop();
                inProgress[top.Item] = false;
                sorted.Add(top.Item);
            }
        }

        return sorted;

        void Visit(T item)
        {
            if (inProgress.TryAdd(item, true)) open.Push((item, getDependencies(item).GetEnumerator()));
            else if (inProgress[item]) throw new ArgumentException("Cyclic dependency found.");
        }
    }
}
