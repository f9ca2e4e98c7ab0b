namespace Rollendra.Engine.Scene;

/// <summary>All running components, in one list for each callback.</summary>
internal static class RunningComponents
{
    private static readonly List<Component> starting = [];
    private static readonly CallList steps = new(component => component.CallPhysicsStep());
    private static readonly CallList updates = new(component => component.CallUpdate());
    private static readonly CallList afterUpdates = new(component => component.CallAfterUpdate());

    /// <summary>Registers a component for the callbacks that its class overrides.</summary>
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
    /// Calls Start on new components. The loop includes components that are created or enabled meanwhile, so that all have started before
    /// the first update.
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
    /// A list of components for one callback. They are called in the order in which they were enabled. Components that are added during the
    /// loop are first called in the next one.
    /// </summary>
    private sealed class CallList(Action<Component> call)
    {
        /// <summary>
        /// From this length on, gaps are closed as soon as they make up most of the list. In shorter lists, this waits until the next call.
        /// </summary>
        private const int LongList = 64;

        /// <summary>Removed components are replaced by null, so that the indices of the others don't change during a loop.</summary>
        private readonly List<Component?> items = [];
        private readonly Dictionary<Component, int> indices = [];
        private bool hasGaps;
        private bool isCalling;

        public void Add(Component component)
        {
            indices[component] = items.Count;
            items.Add(component);
        }

        public void Remove(Component component)
        {
            if (!indices.Remove(component, out var index)) return;
            items[index] = null;
            hasGaps = true;
            var isMostlyGaps = indices.Count < items.Count / 2;
            if (!isCalling && items.Count > LongList && isMostlyGaps) CloseGaps();
        }

        public void Call()
        {
            if (hasGaps) CloseGaps();
            isCalling = true;
            var count = items.Count;

            // The list only gets shorter if a callback clears it.
            for (var i = 0; i < count && i < items.Count; i++)
                if (items[i] is { Started: true } component) call(component);
            isCalling = false;
        }

        /// <summary>Removes the null entries.</summary>
        private void CloseGaps()
        {
            var keptCount = 0;
            for (var i = 0; i < items.Count; i++)
            {
                if (items[i] is not { } item) continue;
                indices[item] = keptCount;
                items[keptCount++] = item;
            }

            items.RemoveRange(keptCount, items.Count - keptCount);
            hasGaps = false;
        }

        public void Clear()
        {
            items.Clear();
            indices.Clear();
            hasGaps = false;
        }
    }
}
