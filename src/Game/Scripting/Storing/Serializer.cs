using Rollendra.Game.Blocks;

namespace Rollendra.Game.Scripting;

/// <summary>Turns the records of a script file into linked nodes, and back. If any record is invalid, the whole call throws.</summary>
public static class Serializer
{
    private const int GuidLength = 8;

    /// <summary>The largest coordinate of a node. Farther out nobody would find it, and a much larger canvas can't be drawn.</summary>
    private const float MaxCoordinate = 100_000;

    /// <summary>Turns nodes into records. Links are stored as GUIDs, so each node gets one that no other has.</summary>
    public static List<NodeData> SerializeGraph(IEnumerable<Node> graph)
    {
        var usedGuids = new HashSet<string>();
        var guids = new OrderedDictionary<Node, string>();
        foreach (var node in graph)
        {
            var needsNewGuid = string.IsNullOrEmpty(node.Guid) || usedGuids.Contains(node.Guid);
            guids[node] = needsNewGuid ? Utils.GetUniqueHexNumber(usedGuids, GuidLength) : node.Guid!;
            usedGuids.Add(guids[node]);
        }

        return [.. guids.Keys.Select(node => ToRecord(node, guids))];
    }

    /// <summary>Every call makes nodes of its own.</summary>
    public static List<Node> DeserializeGraph(List<NodeData> nodes)
    {
        if (nodes.Count > ScriptLimits.MaxNodes)
            throw new InvalidDataException($"A script can have {ScriptLimits.MaxNodes} nodes at most.");
        var byGuid = new OrderedDictionary<string, Node>(nodes.Count);
        foreach (var record in nodes)
        {
            if (record.Guid is null) throw new InvalidDataException($"Node [{record.Name}] has no guid.");
            if (!byGuid.TryAdd(record.Guid, ToNode(record))) throw new InvalidDataException($"Two nodes have the guid [{record.Guid}].");
        }

        foreach (var record in nodes) AddLinks(record, Find);
        return [.. byGuid.Values];

        Node Find(string? guid) => byGuid.GetValueOrDefault(guid ?? "")
            ?? throw new InvalidDataException($"No node has the guid [{guid}].");
    }

    /// <summary>Nodes and links together.</summary>
    public static int SizeOf(List<NodeData> nodes) => nodes.Sum(node => 1 + node.Connections.Count + node.RunNodeGuids.Count);

    /// <summary>Returns null if the node isn't a constant, or has no value.</summary>
    public static string? SerializeValue(Node node) => ConstantOf(node) is { Value: { } value } constant
        ? TransformUtils.GetTransform(constant.ValueType).Serialize(value, null)
        : null;

    public static void DeserializeValue(Node node, string? text)
    {
        if (ConstantOf(node) is { } constant && !string.IsNullOrEmpty(text))
            constant.Value = TransformUtils.GetTransform(constant.ValueType).Deserialize(text, null);
    }

    /// <summary>Returns null for nodes that need no value, such as actions.</summary>
    private static IConstant? ConstantOf(Node node) => node.Type is NodeType.Attribute or NodeType.Value
        ? node.Instance as IConstant ?? throw new InvalidDataException($"Node [{node.Name}] isn't a constant.")
        : null;

    /// <summary>The record of a node, with all links that begin at it.</summary>
    private static NodeData ToRecord(Node node, OrderedDictionary<Node, string> guids) => new()
    {
        Name = node.Name,
        Id = TypeSerializer.Serialize(node.Instance.GetType()),
        Guid = guids[node],
        Position = node.Position,
        Value = SerializeValue(node),
        Type = node.Type,
        NextNodeGuid = node.NextRunNode is { } next ? guids[next] : null,
        RunNodeGuids = node.AdditionalRunNodes.ConvertAll(
            link => new RunDataLink { Node = guids[link.OtherNode], Field = link.Field.Name }),
        Connections = node.Outgoing.ConvertAll(link => new NodeDataLink
        {
            Node = guids[link.ToNode],
            From = link.FromField.Name,
            To = link.ToField.Name,
            Convertor = link.Convertor is null ? null : TypeSerializer.Serialize(link.Convertor.GetType()),
        }),
    };

    /// <summary>Makes a node from its record, still without links.</summary>
    private static Node ToNode(NodeData record)
    {
        var node = new Node
        {
            Instance = Create<INode>(record.Id, "node"),
            Position = new Vector2(ClampToCanvas(record.Position.x), ClampToCanvas(record.Position.y)),
            Name = record.Name,
            Type = record.Type,
            Guid = record.Guid,
        };
        if (node is { Type: NodeType.Trigger, Instance: not ITrigger })
            throw new InvalidDataException($"Node [{node.Name}] isn't a trigger.");
        DeserializeValue(node, record.Value);
        return node;
    }

    private static float ClampToCanvas(float coordinate) =>
        float.IsNaN(coordinate) ? 0 : Math.Clamp(coordinate, -MaxCoordinate, MaxCoordinate);

    /// <summary>Adds the links that start at a node.</summary>
    private static void AddLinks(NodeData record, Func<string?, Node> findNode)
    {
        var node = findNode(record.Guid);
        if (record.NextNodeGuid is not null) node.NextRunNode = findNode(record.NextNodeGuid);
        foreach (var link in record.Connections)
        {
            var target = findNode(link.Node);
            var from = FindSocket(node, node.Outputs, link.From);
            var to = FindSocket(target, target.Inputs, link.To);
            var convertor = link.Convertor is null ? null : Create<IConvertor>(link.Convertor, "convertor");
            new PropertyConnection(node, target, from, to, convertor).Attach();
        }

        foreach (var link in record.RunNodeGuids)
        {
            var firstNode = findNode(link.Node);
            var socket = FindSocket(node, node.Runs, link.Field);
            node.AdditionalRunNodes.Add(new RunConnection(firstNode, socket));
            socket.SetValue(node.Instance, firstNode);
        }

        foreach (var target in node.RunTargets) target.PreviousRunNode = node;
    }

    /// <summary>
    /// Finds a socket by its name. Only sockets of the right kind are searched, because a file must not reach any other member of a node.
    /// </summary>
    private static NodeField FindSocket(Node node, IReadOnlyList<NodeField> sockets, string? name) =>
        sockets.FirstOrDefault(socket => socket.Name == name)
        ?? throw new InvalidDataException($"Cannot find field with the name [{name}] in [{node.Instance.GetType()}]");

    private static T Create<T>(string? id, string kind)
    {
        id ??= "";
        var hasKey = id.StartsWith(TypeSerializer.Prefix, StringComparison.Ordinal);
        var type = hasKey ? TypeSerializer.Deserialize(id) : OldTypeNames.Find(id);
        if (!type.IsAssignableTo(typeof(T)) || type.ContainsGenericParameters) throw new InvalidDataException($"[{id}] isn't a {kind}.");
        return (T)Activator.CreateInstance(type)!;
    }
}
