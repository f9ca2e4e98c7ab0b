namespace Rollendra.Engine.Scene;

/// <summary>
/// Calls Awake() on new components. While a template, copy or scene is being built, this waits until all of its objects are complete.
/// </summary>
public static class Waking
{
    private static readonly List<Component> sleeping = [];
    private static int holds;

    /// <summary>Delays Awake() of new components until the result is disposed. Calls can be nested.</summary>
    public static Hold DeferAwake()
    {
        holds++;
        return default;
    }

    public readonly struct Hold : IDisposable
    {
        public void Dispose()
        {
            if (--holds == 0) WakeAll();
        }
    }

    internal static void WakeOrDefer(Component component)
    {
        if (holds > 0) sleeping.Add(component);
        else if (component.SceneObject.ActiveInHierarchy) component.Wake();
    }

    /// <summary>Called when an object has become active.</summary>
    internal static void WakeComponents(SceneObject item)
    {
        foreach (var component in item.Components.ToArray())
        {
            if (component.IsAwake) component.RefreshRunning();
            else WakeOrDefer(component);
        }
    }

    private static void WakeAll()
    {
        // Awake() may create more components. These are no longer delayed.
        var ready = sleeping.ToArray();
        sleeping.Clear();
        foreach (var component in ready)
            if (component.IsAlive && component.SceneObject.ActiveInHierarchy) component.Wake();
    }

    internal static void Clear()
    {
        sleeping.Clear();
        holds = 0;
    }
}
