/*
 * Finds, adds, lists and removes the components of a scene object. The lookups by type rest on
 * GetComponent, while the lookup by name and the lists go through Components, where the transform
 * comes first.
 */
namespace Rollendra.Game.Core;

public static partial class GameObjectExtensions
{
    public static T GetOrAddComponent<T>(this SceneObject go) where T : Component, new() => go.GetComponent<T>() ?? go.AddComponent<T>();

    public static Component GetOrAddComponent(this SceneObject go, Type componentType) =>
        go.GetComponent(componentType) ?? go.AddComponent(componentType);

    /// <summary>
    /// T can be any class or interface, not only a Component, so this can also ask whether a
    /// component implements an interface.
    /// </summary>
    public static bool HasComponent<T>(this SceneObject source) where T : class => source.GetComponent<T>() is not null;
    public static bool HasComponent(this SceneObject source, Type componentType) => source.GetComponent(componentType) is not null;
    public static bool HasComponent<T>(this Transform source) where T : class => source.SceneObject.HasComponent<T>();
    public static bool HasComponent(this Transform source, Type componentType) => source.SceneObject.HasComponent(componentType);
    public static bool HasComponent(this Transform source, string componentName) => source.SceneObject.HasComponent(componentName);

    /// <summary>Also finds components by the name of a base class.</summary>
    public static bool HasComponent(this SceneObject source, string componentName)
    {
        return source.Components.Any(component => IsNamed(component.GetType()));

        // Climbs from the component's own type to its base classes and ends with false after the
        // last one. For an EditorBezierPoint, "Component" fails on the first type and matches on
        // the second. Names are case-sensitive and have no namespace; interfaces aren't searched.
        bool IsNamed(Type? type) => type != null && (type.Name == componentName || IsNamed(type.BaseType));
    }

    /// <summary>Returns all components. The first one is the transform.</summary>
    public static Component[] GetAllComponents(this SceneObject go) => [.. go.Components];

    /// <summary>
    /// The object itself is at index 0, which moves the transform to index 1.
    /// </summary>
    public static EngineObject[] GetAllComponentsIncludingSelf(this SceneObject go) => [go, .. go.Components];

    public static string[] GetComponentsNames(this SceneObject go) => [.. go.Components.Select(component => component.GetType().Name)];

    /// <summary>Destroys all components except the transform, in reverse order. With a predicate, only destroys matching ones.</summary>
    public static void ClearComponents(this SceneObject go, Func<Component, bool>? predicate = null)
    {
        // Relies on the transform being the first component.
        var allButTransform = go.Components.Skip(1);
        // Reverse copies the sequence before the first step, so the loop doesn't depend on later
        // changes to Components.
        foreach (var component in allButTransform.Reverse())
            if (predicate?.Invoke(component) ?? true) component.Destroy();
    }
}
