using System.Reflection;

namespace Rollendra.Game.Blocks;

/// <summary>The members of a component class with attributes such as [BuilderField], in source order. Inherited ones come last.</summary>
internal sealed class BoundMembers
{
    private const BindingFlags DeclaredMembers =
        BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
    private static readonly Dictionary<Type, BoundMembers> membersByType = [];

    public readonly List<(MethodInfo Method, string Name)> Triggers = [];
    public readonly List<BoundProperty> Properties = [];
    public readonly List<MethodInfo> Actions = [];
    public readonly List<(MethodInfo Method, DrawMode Mode)> Drawings = [];

    public static BoundMembers Of(Type type) =>
        membersByType.TryGetValue(type, out var members) ? members : membersByType[type] = new BoundMembers(type);

    private BoundMembers(Type type)
    {
        for (var declaringType = type; declaringType != null && declaringType != typeof(Component); declaringType = declaringType.BaseType)
        {
            // Metadata tokens have the order of the source code.
            foreach (var member in declaringType.GetMembers(DeclaredMembers).OrderBy(member => member.MetadataToken)) Add(member);
        }
    }

    /// <summary>Adds the member to the lists that match its attributes.</summary>
    private void Add(MemberInfo member)
    {
        var field = member.GetCustomAttribute<BuilderFieldAttribute>();
        if (field != null && member is MethodInfo method) Triggers.Add((method, field.Name ?? method.Name));
        if (field != null && member is PropertyInfo property)
        {
            var path = property.GetCustomAttribute<DrawPathAttribute>();
            Properties.Add(new BoundProperty(property, field.Name ?? property.Name, field.Modifier, field.GetParams(), path));
        }

        if (member.IsDefined(typeof(BuilderActionAttribute))) Actions.Add((MethodInfo)member);
        if (member.GetCustomAttribute<DrawAttribute>() is { } drawing) Drawings.Add(((MethodInfo)member, drawing.Mode));
    }
}

/// <param name="Params">Hints for the inspector, such as "min" and "max". All blocks share this dictionary.</param>
internal sealed record BoundProperty(
    PropertyInfo Property, string Name, AttributeModifier Modifier, Dictionary<string, string> Params, DrawPathAttribute? Path);
