namespace Rollendra.Game.Core;

/// <summary>Gets or adds other components on the same object.</summary>
public static class ComponentExtensions
{
    public static T GetOrAddComponent<T>(this Component c) where T : Component, new() => c.SceneObject.GetOrAddComponent<T>();

    public static Component GetOrAddComponent(this Component c, Type componentType) => c.SceneObject.GetOrAddComponent(componentType);
}
