namespace Rollendra.Engine.Scene;

/// <summary>All running components, sorted by what the main loop has to call on them.</summary>
internal static class RunningComponents
{
    private static readonly List<Component> starting = [];
    private static readonly CallList steps = new(component => component.CallPhysicsStep());
    private static readonly CallList updates = new(component => component.CallUpdate());
    private static readonly CallList afterUpdates = new(component => component.CallAfterUpdate());

    public static void Add(Component component)
    {
        var callbacks = CallbackTable.Of(component);
        if (!component.Started)
        {
            if (callbacks.Has(Callbacks.Start)) starting.Add(component);
            else component.Started = true;
        }

        if (callbacks.Has(Callbacks.PhysicsStep)) steps.Add(component);
        if (callbacks.Has(Callbacks.Update)) updates.Add(component);
        if (callbacks.Has(Callbacks.AfterUpdate)) afterUpdates.Add(component);
    }

    public static void Remove(Component component)
    {
        var callbacks = CallbackTable.Of(component);
        if (!component.Started) starting.Remove(component);
        if (callbacks.Has(Callbacks.PhysicsStep)) steps.Remove(component);
        if (callbacks.Has(Callbacks.Update)) updates.Remove(component);
        if (callbacks.Has(Callbacks.AfterUpdate)) afterUpdates.Remove(component);
    }

    public static void PhysicsStep()
    {
        RunStarts();
        steps.Call();
    }

    public static void Update()
    {
        RunStarts();
        updates.Call();
    }

    public static void AfterUpdate() => afterUpdates.Call();

    /// <summary>
    /// Also starts components that are created or enabled by another one's Start, so that all have started before the first one is updated.
    /// </summary>
    private static void RunStarts()
    {
        while (starting.Count > 0)
        {
            var component = starting[0];
            starting.RemoveAt(0);
            component.Started = true;
            component.CallStart();
        }
    }

    public static void Clear()
    {
        starting.Clear();
        steps.Clear();
        updates.Clear();
        afterUpdates.Clear();
    }

    /// <summary>
    /// Calls components in the order in which they were enabled. Those that are added meanwhile have to wait for the next call.
    /// </summary>
    private sealed class CallList(Action<Component> call)
    {
        private readonly List<Component?> items = [];
        private readonly Dictionary<Component, int> places = [];
        private bool gaps;
        private bool calling;

        public void Add(Component component)
        {
            places[component] = items.Count;
            items.Add(component);
        }

        public void Remove(Component component)
        {
            if (!places.Remove(component, out var place)) return;
            items[place] = null;
            gaps = true;
            if (!calling && items.Count > 64 && places.Count < items.Count / 2) Close();
        }

        public void Call()
        {
            if (gaps) Close();
            calling = true;
            var count = items.Count;
            for (var i = 0; i < count && i < items.Count; i++)
                if (items[i] is { Started: true } component) call(component);
            calling = false;
        }

        private void Close()
        {
            var kept = 0;
            for (var i = 0; i < items.Count; i++)
            {
                if (items[i] is not { } item) continue;
                places[item] = kept;
                items[kept++] = item;
            }

            items.RemoveRange(kept, items.Count - kept);
            gaps = false;
        }

        public void Clear()
        {
            items.Clear();
            places.Clear();
            gaps = false;
        }
    }
}
