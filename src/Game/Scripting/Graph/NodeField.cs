using System.Reflection;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Scripting;

/// <summary>A socket of a node class. All nodes of the class share the same object, so sockets can be compared by reference.</summary>
public sealed class NodeField
{
    internal NodeField(FieldInfo member) => Member = member;

    /// <summary>Stored in script files.</summary>
    public string Name => Member.Name;
    public Type Type => Member.FieldType;

    /// <summary>How the inspector shows a block attribute that is linked to this input, e.g. with a file picker.</summary>
    public AttributeModifier Modifier => Member.GetCustomAttribute<InputAttribute>()?.Modifier ?? AttributeModifier.None;

    internal FieldInfo Member { get; }

    public object? GetValue(INode instance) => Member.GetValue(instance);

    public void SetValue(INode instance, object? value) => Member.SetValue(instance, value);

    public override string ToString() => Name;
}

/// <summary>The sockets of a node class, grouped by kind and in the order of their declaration.</summary>
internal sealed record NodeFields(NodeField[] Inputs, NodeField[] Outputs, NodeField[] Runs, NodeField[] Contexts)
{
    private static readonly Dictionary<Type, NodeFields> cache = [];

    public static NodeFields None { get; } = new([], [], [], []);

    public static NodeFields Of(Type type)
    {
        if (cache.TryGetValue(type, out var fields)) return fields;

        // Reflection doesn't guarantee an order, but metadata tokens are numbered in the order of the source code.
        var members = type.GetFields(BindingFlags.Instance | BindingFlags.Public).OrderBy(member => member.MetadataToken).ToList();
        fields = new(
            FieldsWith<InputAttribute>(), FieldsWith<OutputAttribute>(), FieldsWith<RunAttribute>(), FieldsWith<ContextAttribute>());
        cache[type] = fields;
        return fields;

        NodeField[] FieldsWith<T>() => [.. members.Where(member => member.IsDefined(typeof(T))).Select(member => new NodeField(member))];
    }
}
