using System.Reflection;

namespace Rollendra.Engine.Scene;

/// <summary>Which callbacks a kind of component overrides, found out once for each kind.</summary>
internal static class CallbackTable
{
    private static readonly Dictionary<Type, Callbacks> known = [];

    private static readonly (string Method, Callbacks Flag)[] methods =
    [
        ("Start", Callbacks.Start),
        ("PhysicsStep", Callbacks.PhysicsStep),
        ("Update", Callbacks.Update),
        ("AfterUpdate", Callbacks.AfterUpdate),
        ("OnTriggerEnter", Callbacks.Trigger),
        ("OnTriggerStay", Callbacks.Trigger),
        ("OnTriggerExit", Callbacks.Trigger),
        ("OnCollisionEnter", Callbacks.Collision),
        ("OnCollisionStay", Callbacks.Collision),
        ("OnCollisionExit", Callbacks.Collision),
        ("OnChildrenChanged", Callbacks.ChildrenChanged),
        ("OnRectChanged", Callbacks.RectChanged),
    ];

    public static Callbacks Of(Component component)
    {
        var type = component.GetType();
        if (known.TryGetValue(type, out var found)) return found;

        foreach (var (name, flag) in methods)
            if (IsOverridden(type, name)) found |= flag;
        return known[type] = found;
    }

    /// <summary>Replaces Enum.HasFlag, which boxes both values until the JIT has optimised the caller.</summary>
    public static bool Has(this Callbacks all, Callbacks one) => (all & one) == one;

    private static bool IsOverridden(Type type, string name)
    {
        for (var at = type; at != typeof(Component) && at != null; at = at.BaseType)
        {
            var declared = at.GetMethods(BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.Public | BindingFlags.DeclaredOnly);
            if (declared.Any(method => method.Name == name && method.GetBaseDefinition().DeclaringType == typeof(Component))) return true;
        }

        return false;
    }
}
