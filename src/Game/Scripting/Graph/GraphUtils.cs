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
        var found = new List<T>();
        var visited = new HashSet<T>();

        // The last item on the stack is visited first, so connections are put there in reverse order.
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

    /// <summary>The items and all they depend on, each once and after its dependencies.</summary>
    public static List<T> Sort<T>(IEnumerable<T> source, Func<T, IEnumerable<T>> getDependencies) where T : notnull
    {
        var sorted = new List<T>();

        // True while an item waits for its dependencies, and false once it's sorted.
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
