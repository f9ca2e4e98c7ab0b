/*
 * Finds out by reflection which callbacks a component's class overrides, as a set of flags. Of
 * answers from a dictionary keyed by runtime type. On a miss, it checks the names in the methods
 * table through IsOverridden and stores the result, even None, so that later components of that
 * class skip the search.
 */
using System.Reflection;

namespace Rollendra.Engine.Scene;

/// <summary>Caches which callbacks each component class overrides.</summary>
internal static class CallbackTable
{
    private static readonly Dictionary<Type, Callbacks> callbacksOfTypes = [];

    /// <summary>
    /// Names have to match Component's virtual methods exactly, because a mismatch just leaves the
    /// flag unset. Related events share one flag: overriding only OnTriggerExit yields Trigger.
    /// </summary>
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
        if (callbacksOfTypes.TryGetValue(type, out var cached)) return cached;

        var overridden = Callbacks.None;
        foreach (var (name, flag) in methods)
            if (IsOverridden(type, name)) overridden |= flag;
        callbacksOfTypes[type] = overridden;
        return overridden;
    }

    /// <summary>Replaces Enum.HasFlag, which boxes both values until the JIT has optimised the caller.</summary>
    public static bool Has(this Callbacks all, Callbacks one) => (all & one) == one;

    private static bool IsOverridden(Type componentType, string name)
    {
        const BindingFlags ownMethods =
            BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.Public | BindingFlags.DeclaredOnly;
        // Walks up the base classes, so inherited overrides count. It stops before Component,
        // whose own virtual methods would otherwise match.
        for (var type = componentType; type != typeof(Component) && type != null; type = type.BaseType)
            if (type.GetMethods(ownMethods).Any(method => method.Name == name && IsFromComponent(method))) return true;
        return false;

        // A class may have an unrelated method with the same name.
        static bool IsFromComponent(MethodInfo method) => method.GetBaseDefinition().DeclaringType == typeof(Component);
    }
}
