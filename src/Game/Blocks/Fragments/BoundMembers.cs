using System.Reflection;

namespace Rollendra.Game.Blocks;

/// <summary>A component class's members that are marked for level authors, in source order: its own first, then inherited ones.</summary>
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
            // The tokens have the order of the source code.
            foreach (var member in declaringType.GetMembers(DeclaredMembers).OrderBy(member => member.MetadataToken)) Add(member);
        }
    }

    /// <summary>Sorts a member into the lists, if it is marked for level authors.</summary>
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

/// <param name="Prms">Shared by all attributes for this property.</param>
internal sealed record BoundProperty(
    PropertyInfo Property, string Name, AttributeModifier Modifier, Dictionary<string, string> Prms, DrawPathAttribute? Path);
