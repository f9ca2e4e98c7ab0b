using System.Collections;
using System.Reflection;

namespace Rollendra.Engine.Scene;

/// <summary>
/// Copies scene objects with all their children. Public and [Stored] fields are copied deeply. References between the copied objects lead
/// to the copies, and all others are kept. Event handlers aren't copied.
/// </summary>
public static class Copies
{
    private const BindingFlags InstanceMembers = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    /// <summary>Caches which fields of each class are copied.</summary>
    private static readonly Dictionary<Type, FieldInfo[]> settings = [];

    /// <summary>Copies an object and all its children.</summary>
    public static SceneObject Make(SceneObject source, Transform? parent = null)
    {
        using var hold = Waking.DeferAwake();
        var copies = new Dictionary<object, object>(ReferenceEqualityComparer.Instance);
        var copy = CopyTree(source, parent, copies);

        // Settings may refer to any object of the tree, so they are copied after all objects exist. ToArray() is needed because
        // CopySettings() adds more copies to the dictionary.
        foreach (var (original, copied) in copies.ToArray())
            if (original is Component component) CopySettings(component, copied, copies);
        foreach (var copied in copies.Values)
            if (copied is Ui.RectTransform rect) rect.Recalculate();
        return copy;
    }

    /// <summary>Copies the object that has the component, and returns the component's copy.</summary>
    public static T Make<T>(T source, Transform? parent = null) where T : Component
    {
        var index = source.SceneObject.Components.ToList().IndexOf(source);
        return (T)Make(source.SceneObject, parent).Components[index];
    }

    /// <summary>Creates copies of all objects and components, but doesn't copy their settings.</summary>
    /// <param name="copies">This method adds each copy to it, with the original as key.</param>
    private static SceneObject CopyTree(SceneObject source, Transform? parent, Dictionary<object, object> copies)
    {
        var transform = (Transform)Activator.CreateInstance(source.Transform.GetType(), nonPublic: true)!;
        var copy = new SceneObject(source.Name, transform, parent, parent?.SceneObject.Scene ?? SceneManager.Target)
        {
            Layer = source.Layer,
            Tag = source.Tag,
            Active = source.Active,
        };
        copies[source] = copy;
        copies[source.Transform] = transform;
        transform.LocalPosition = source.Transform.LocalPosition;
        transform.SetLocalRotation(source.Transform.LocalRotation, source.Transform.LocalEulerAngles);
        transform.LocalScale = source.Transform.LocalScale;

        foreach (var component in source.Components)
            if (component is not Transform && component.IsAlive) copies[component] = copy.AddComponent(component.GetType());
        for (var i = 0; i < source.Transform.ChildCount; i++)
            CopyTree(source.Transform.GetChild(i).SceneObject, transform, copies);
        return copy;
    }

    /// <summary>Copies all settings of a component or plain object to its copy.</summary>
    private static void CopySettings(object source, object target, Dictionary<object, object> copies)
    {
        foreach (var field in SettingsOf(source.GetType()))
            field.SetValue(target, CopyValue(field.GetValue(source), copies));
    }

    private static FieldInfo[] SettingsOf(Type type)
    {
        if (settings.TryGetValue(type, out var cached)) return cached;

        const BindingFlags ownFields = InstanceMembers | BindingFlags.DeclaredOnly;
        var found = new List<FieldInfo>();
        for (var declaring = type; declaring != null && declaring != typeof(object); declaring = declaring.BaseType)
            found.AddRange(declaring.GetFields(ownFields).Where(IsSetting));
        return settings[type] = [.. found];
    }

    private static bool IsSetting(FieldInfo field) =>
        (field.IsPublic || field.IsDefined(typeof(StoredAttribute)))
        && !field.IsInitOnly
        && !field.IsDefined(typeof(NotStoredAttribute))
        && !typeof(Delegate).IsAssignableFrom(field.FieldType);

    /// <summary>
    /// Converts a setting for the copied component. Engine objects are replaced by their copies if they belong to the copied tree, and
    /// otherwise shared. Plain objects are copied deeply.
    /// </summary>
    private static object? CopyValue(object? value, Dictionary<object, object> copies)
    {
        if (value is null || value is string || value is Type || value is Delegate) return value;
        if (copies.TryGetValue(value, out var copy)) return copy;
        if (value is EngineObject) return value;

        var type = value.GetType();
        if (type.IsValueType) return HoldsReferences(type) ? CopyFields(value, type, copies) : value;
        return copies[value] = value switch
        {
            ICopyable copiesItself => copiesItself.Copy(),
            Array array => CopyArray(array, copies),
            IDictionary map => CopyMap(map, type, copies),
            IList list => CopyList(list, type, copies),
            _ => CopySet(value, type, copies) ?? CopyPlain(value, type, copies),
        };
    }

    private static bool HoldsReferences(Type type)
    {
        if (type.IsPrimitive || type.IsEnum) return false;
        foreach (var field in type.GetFields(InstanceMembers))
        {
            if (!field.FieldType.IsValueType) return true;
            if (HoldsReferences(field.FieldType)) return true;
        }

        return false;
    }

    private static Array CopyArray(Array source, Dictionary<object, object> copies)
    {
        var copy = (Array)source.Clone();
        if (source.Rank == 1 && !source.GetType().GetElementType()!.IsPrimitive)
            for (var i = 0; i < copy.Length; i++) copy.SetValue(CopyValue(source.GetValue(i), copies), i);
        return copy;
    }

    private static IDictionary CopyMap(IDictionary source, Type type, Dictionary<object, object> copies)
    {
        var copy = (IDictionary)Activator.CreateInstance(type)!;
        foreach (DictionaryEntry entry in source) copy.Add(CopyValue(entry.Key, copies)!, CopyValue(entry.Value, copies));
        return copy;
    }

    private static IList CopyList(IList source, Type type, Dictionary<object, object> copies)
    {
        var copy = (IList)Activator.CreateInstance(type)!;
        foreach (var item in source) copy.Add(CopyValue(item, copies));
        return copy;
    }

    /// <summary>Returns null if the object isn't a <see cref="HashSet{T}"/>.</summary>
    private static object? CopySet(object source, Type type, Dictionary<object, object> copies)
    {
        if (!type.IsGenericType || type.GetGenericTypeDefinition() != typeof(HashSet<>)) return null;
        var copy = Activator.CreateInstance(type)!;
        var add = type.GetMethod("Add")!;
        foreach (var item in (IEnumerable)source) add.Invoke(copy, [CopyValue(item, copies)]);
        return copy;
    }

    /// <summary>Copies the fields of a plain object. If it has no parameterless constructor, returns the original instead.</summary>
    private static object CopyPlain(object source, Type type, Dictionary<object, object> copies)
    {
        if (type.GetConstructor(InstanceMembers, []) is not { } constructor) return source;
        var copy = constructor.Invoke(null);

        // Add the copy first, because its fields may refer back to it.
        copies[source] = copy;
        CopySettings(source, copy, copies);
        return copy;
    }

    /// <summary>Copies the objects that a boxed struct refers to. The struct itself was copied when it was boxed.</summary>
    private static object CopyFields(object value, Type type, Dictionary<object, object> copies)
    {
        foreach (var field in type.GetFields(InstanceMembers))
            if (!typeof(Delegate).IsAssignableFrom(field.FieldType)) field.SetValue(value, CopyValue(field.GetValue(value), copies));
        return value;
    }
}
