/*
 * Does the reflection for a property once and reuses it for every object: For looks up or builds
 * the property's binder, and Bind then ties its typed delegates to one instance.
 */
using System.Reflection;

namespace Rollendra.Game.Blocks;

/// <summary>Creates attributes that read and write a property. Caches the slow reflection for all blocks.</summary>
internal abstract class PropertyBinder
{
    private static readonly Dictionary<PropertyInfo, PropertyBinder> bindersByProperty = [];

    public static PropertyBinder For(PropertyInfo property)
    {
        if (bindersByProperty.TryGetValue(property, out var binder)) return binder;
        // The types are known only at run time. A float property declared in a base class gives
        // TOwner = that base class and T = float, so instances of derived classes pass the cast in
        // Bind.
        var type = typeof(PropertyBinder<,>).MakeGenericType(property.DeclaringType!, property.PropertyType);
        // Stored only once construction succeeds, so a property without a getter or setter throws
        // on each call.
        return bindersByProperty[property] = (PropertyBinder)Activator.CreateInstance(type, property)!;
    }

    public abstract IBlockAttribute Bind(object instance, string name, AttributeModifier modifier, Dictionary<string, string> parameters);
}

internal sealed class PropertyBinder<TOwner, T>(PropertyInfo property) : PropertyBinder where TOwner : class
{
    /// <summary>
    /// The delegate isn't bound to an object but takes the owner as its first argument, so one
    /// binder serves all instances.
    /// </summary>
    private readonly Func<TOwner, T> get = Accessor(property.GetMethod, property).CreateDelegate<Func<TOwner, T>>();
    private readonly Action<TOwner, T> set = Accessor(property.SetMethod, property).CreateDelegate<Action<TOwner, T>>();

    public override IBlockAttribute Bind(object instance, string name, AttributeModifier modifier, Dictionary<string, string> parameters)
    {
        var owner = (TOwner)instance;
        return new BlockAttribute<T>(() => get(owner), value => set(owner, value), name, modifier, parameters);
    }

    private static MethodInfo Accessor(MethodInfo? method, PropertyInfo property) =>
        method ?? throw new ArgumentException($"[{property.DeclaringType!.Name}.{property.Name}] must be readable and writable.");
}
