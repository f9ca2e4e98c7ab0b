using Rollendra.Game.Blocks;

namespace Rollendra.Game.Scripting;

/// <summary>Converts the records of a script file to linked nodes, and back. Throws if any record is invalid.</summary>
public static class Serializer
{
    private const int GuidLength = 8;

    /// <summary>Nodes beyond this would be hard to find, and a much larger canvas can't be drawn.</summary>
    private const float MaxCoordinate = 100_000;

    /// <summary>Converts nodes to records. Links refer to nodes by their GUID, so missing and duplicate GUIDs are replaced.</summary>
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

    /// <summary>Creates nodes from records.</summary>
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

    /// <summary>Returns the number of nodes and links.</summary>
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

    /// <summary>Returns the constant of an attribute or value node, or null for other nodes.</summary>
    private static IConstant? ConstantOf(Node node) => node.Type is NodeType.Attribute or NodeType.Value
        ? node.Instance as IConstant ?? throw new InvalidDataException($"Node [{node.Name}] isn't a constant.")
        : null;

    /// <summary>
    /// Creates the record of a node, with the links that start at it. The names are fixed by the file format: <c>Id</c> is the node's type,
    /// and <c>RunNodeGuids</c> contains the links to its branches.
    /// </summary>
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

    /// <summary>Creates a node without its links.</summary>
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

    /// <summary>Adds the links that start at a node. <c>RunNodeGuids</c> contains those to its branches.</summary>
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
            var branchStart = findNode(link.Node);
            var socket = FindSocket(node, node.Runs, link.Field);
            node.AdditionalRunNodes.Add(new RunConnection(branchStart, socket));

            // The node's Run() method starts the branch from this field.
            socket.SetValue(node.Instance, branchStart);
        }

        foreach (var target in node.RunTargets) target.PreviousRunNode = node;
    }

    /// <summary>Finds a socket by its name. Files must not access other members of a node, so it only searches the given ones.</summary>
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
