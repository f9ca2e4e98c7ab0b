using Rollendra.Game.Scripting.Nodes;

namespace Rollendra.Game.Scripting;

/// <summary>One entry in the list from which an author adds nodes.</summary>
/// <param name="Generic">The node class that takes the type as its type argument; null if the type itself is the node class.</param>
public sealed record NodeChoice(string Category, NodeType Kind, Type? Generic, Type Type)
{
    private const int GuidDigits = 8;

    /// <summary>Several entries can have the same type, so all but the one for a plain value also name their category.</summary>
    public string Text => Kind == NodeType.Action && Generic is not null ? $"{Name} ({Category})" : Name;

    private string Name => Type.GetSimpleAliasName();

    /// <summary>All triggers and actions, and the generic nodes for those types that the sockets of the graph have so far.</summary>
    public static List<NodeChoice> For(List<Node> graph)
    {
        var plainClasses = TypeSerializer.NodeClasses.Where(type => !type.IsGenericType).ToList();
        var triggers = plainClasses.Where(type => type.IsAssignableTo(typeof(ITrigger)));
        var actions = plainClasses.Where(type => !type.IsAssignableTo(typeof(ITrigger)));
        var inputTypes = StorableTypesOf(graph.SelectMany(node => node.Inputs));
        var componentTypes = inputTypes.FindAll(type => type.IsAssignableTo(typeof(Component)));
        var socketTypes = StorableTypesOf(graph.SelectMany(node => node.Inputs.Concat(node.Outputs)));
        return
        [
            .. inputTypes.Select(type => new NodeChoice("Value", NodeType.Value, typeof(GetAttribute<>), type)),
            .. triggers.Select(type => new NodeChoice("Trigger", NodeType.Trigger, null, type)),
            .. actions.Select(type => new NodeChoice("Action", NodeType.Action, null, type)),
            .. componentTypes.Select(type => new NodeChoice("Add", NodeType.Action, typeof(AddComponent<>), type)),
            .. componentTypes.Select(type => new NodeChoice("Get", NodeType.Action, typeof(GetComponent<>), type)),
            .. socketTypes.Select(type => new NodeChoice("Property", NodeType.Action, typeof(Property<>), type)),
        ];
    }

    /// <summary>A new node for the graph, not yet in it.</summary>
    public Node Make(List<Node> graph) => new()
    {
        Name = Name,
        Instance = MakeInstance(),
        Type = Kind,
        Guid = Utils.GetUniqueHexNumber(graph.Select(node => node.Guid!).ToHashSet(), GuidDigits),
    };

    private INode MakeInstance()
    {
        var nodeClass = Generic?.MakeGenericType(Type) ?? Type;
        var instance = (INode)Activator.CreateInstance(nodeClass)!;

        // Not the default, transparent black: with that, the colour picker's wheel would have no effect.
        if (instance is GetAttribute<Color> color) color.AttributeValue = Color.White;
        return instance;
    }

    /// <summary>Only returns types that a script file can name.</summary>
    private static List<Type> StorableTypesOf(IEnumerable<NodeField> sockets) =>
        [.. sockets.Select(socket => socket.Type).Distinct().Where(TypeSerializer.SupportedTypes.ContainsKey)];
}
