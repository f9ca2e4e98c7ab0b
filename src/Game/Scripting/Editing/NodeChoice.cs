using Rollendra.Game.Scripting.Nodes;

namespace Rollendra.Game.Scripting;

/// <summary>An entry in the list of nodes that can be added to a script.</summary>
/// <param name="Generic">A generic node class, which gets Type as its type argument. Null if Type itself is the node class.</param>
public sealed record NodeChoice(string Category, NodeType Kind, Type? Generic, Type Type)
{
    private const int GuidDigits = 8;

    /// <summary>
    /// Label in the list. Entries of different categories can have the same type, such as "Collider (Add)" and "Collider (Get)".
    /// </summary>
    public string Text => Kind == NodeType.Action && Generic is not null ? $"{Name} ({Category})" : Name;

    private string Name => Type.GetSimpleAliasName();

    /// <summary>Lists all triggers and actions. Generic nodes are only listed for types that sockets of the graph already use.</summary>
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

    /// <summary>Creates the node, without adding it to the graph.</summary>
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

        // With the default, transparent black, the wheel of the colour picker would have no visible effect.
        if (instance is GetAttribute<Color> color) color.AttributeValue = Color.White;
        return instance;
    }

    /// <summary>Returns the types of the sockets, except those that can't be stored in a script file.</summary>
    private static List<Type> StorableTypesOf(IEnumerable<NodeField> sockets) =>
        [.. sockets.Select(socket => socket.Type).Distinct().Where(TypeSerializer.SupportedTypes.ContainsKey)];
}
