using System.Collections;
using System.Reflection;

namespace Rollendra.Engine.Scene;

/// <summary>
/// Copies live objects with everything below them. Settings are copied deeply. References to objects within the copied tree lead to their
/// copies, all others stay as they are. Event handlers and running state aren't copied.
/// </summary>
public static class Copies
{
    private static readonly Dictionary<Type, FieldInfo[]> settings = [];

    public static SceneObject Make(SceneObject source, Transform? parent = null)
    {
        using var hold = Waking.HoldBack();
        var twins = new Dictionary<object, object>(ReferenceEqualityComparer.Instance);
        var copy = CopyTree(source, parent, twins);
        foreach (var (original, twin) in twins.ToArray())
            if (original is Component component) CopySettings(component, twin, twins);
        foreach (var twin in twins.Values)
            if (twin is Ui.RectTransform rect) rect.Settle();
        return copy;
    }

    /// <summary>Copies the whole object that carries the component, and returns the component's twin.</summary>
    public static T Make<T>(T source, Transform? parent = null) where T : Component
    {
        var index = source.SceneObject.Components.ToList().IndexOf(source);
        return (T)Make(source.SceneObject, parent).Components[index];
    }

    private static SceneObject CopyTree(SceneObject source, Transform? parent, Dictionary<object, object> twins)
    {
        var transform = (Transform)Activator.CreateInstance(source.Transform.GetType(), nonPublic: true)!;
        var copy = new SceneObject(source.Name, transform, parent, parent?.SceneObject.Scene ?? SceneManager.Target)
        {
            Layer = source.Layer,
            Tag = source.Tag,
            Active = source.Active,
        };
        twins[source] = copy;
        twins[source.Transform] = transform;
        transform.LocalPosition = source.Transform.LocalPosition;
        transform.SetLocalRotation(source.Transform.LocalRotation, source.Transform.LocalEulerAngles);
        transform.LocalScale = source.Transform.LocalScale;

        foreach (var component in source.Components)
            if (component is not Transform && component.IsAlive) twins[component] = copy.AddComponent(component.GetType());
        for (var i = 0; i < source.Transform.ChildCount; i++)
            CopyTree(source.Transform.GetChild(i).SceneObject, transform, twins);
        return copy;
    }

    private static void CopySettings(object source, object target, Dictionary<object, object> twins)
    {
        foreach (var field in SettingsOf(source.GetType()))
            field.SetValue(target, CopyValue(field.GetValue(source), twins));
    }

    private static FieldInfo[] SettingsOf(Type type)
    {
        if (settings.TryGetValue(type, out var known)) return known;

        var found = new List<FieldInfo>();
        for (var at = type; at != null && at != typeof(object); at = at.BaseType)
            found.AddRange(at.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
                .Where(IsSetting));
        return settings[type] = [.. found];
    }

    private static bool IsSetting(FieldInfo field) =>
        (field.IsPublic || field.IsDefined(typeof(StoredAttribute)))
        && !field.IsInitOnly
        && !field.IsDefined(typeof(NotStoredAttribute))
        && !typeof(Delegate).IsAssignableFrom(field.FieldType);

    private static object? CopyValue(object? value, Dictionary<object, object> twins)
    {
        if (value is null || value is string || value is Type || value is Delegate) return value;
        if (twins.TryGetValue(value, out var twin)) return twin;
        if (value is EngineObject) return value;

        var type = value.GetType();
        if (type.IsValueType) return HoldsReferences(type) ? CopyFields(value, type, twins) : value;
        return twins[value] = value switch
        {
            ICopied copied => copied.Copy(),
            Array array => CopyArray(array, twins),
            IDictionary map => CopyMap(map, type, twins),
            IList list => CopyList(list, type, twins),
            _ => CopySet(value, type, twins) ?? CopyPlain(value, type, twins),
        };
    }

    private static bool HoldsReferences(Type type) => !type.IsPrimitive && !type.IsEnum
        && type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic)
            .Any(field => !field.FieldType.IsValueType || (field.FieldType != type && HoldsReferences(field.FieldType)));

    private static Array CopyArray(Array source, Dictionary<object, object> twins)
    {
        var copy = (Array)source.Clone();
        if (source.Rank == 1 && !source.GetType().GetElementType()!.IsPrimitive)
            for (var i = 0; i < copy.Length; i++) copy.SetValue(CopyValue(source.GetValue(i), twins), i);
        return copy;
    }

    private static IDictionary CopyMap(IDictionary source, Type type, Dictionary<object, object> twins)
    {
        var copy = (IDictionary)Activator.CreateInstance(type)!;
        foreach (DictionaryEntry entry in source) copy.Add(CopyValue(entry.Key, twins)!, CopyValue(entry.Value, twins));
        return copy;
    }

    private static IList CopyList(IList source, Type type, Dictionary<object, object> twins)
    {
        var copy = (IList)Activator.CreateInstance(type)!;
        foreach (var item in source) copy.Add(CopyValue(item, twins));
        return copy;
    }

    private static object? CopySet(object source, Type type, Dictionary<object, object> twins)
    {
        if (!type.IsGenericType || type.GetGenericTypeDefinition() != typeof(HashSet<>)) return null;
        var copy = Activator.CreateInstance(type)!;
        var add = type.GetMethod("Add")!;
        foreach (var item in (IEnumerable)source) add.Invoke(copy, [CopyValue(item, twins)]);
        return copy;
    }

    /// <summary>A plain object without a parameterless constructor can't be copied, so the copy shares it.</summary>
    private static object CopyPlain(object source, Type type, Dictionary<object, object> twins)
    {
        if (type.GetConstructor(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic, []) is not { } constructor)
            return source;
        var copy = constructor.Invoke(null);
        twins[source] = copy;
        CopySettings(source, copy, twins);
        return copy;
    }

    private static object CopyFields(object value, Type type, Dictionary<object, object> twins)
    {
        foreach (var field in type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic))
            if (!typeof(Delegate).IsAssignableFrom(field.FieldType)) field.SetValue(value, CopyValue(field.GetValue(value), twins));
        return value;
    }
}
