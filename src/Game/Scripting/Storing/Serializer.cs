using Rollendra.Game.Blocks;

namespace Rollendra.Game.Scripting;

/// <summary>Turns the records of a script file into linked nodes, and back. If any record is invalid, the whole call throws.</summary>
public static class Serializer
{
    private const int GuidLength = 8;

    /// <summary>The largest coordinate of a node. Farther out nobody would find it, and a much larger canvas can't be drawn.</summary>
    private const float Farthest = 100_000;

    public static List<NodeData> SerializeGraph(IEnumerable<Node> graph)
    {
        var taken = new HashSet<string>();
        var guids = new OrderedDictionary<Node, string>();
        foreach (var node in graph)
        {
            guids[node] = string.IsNullOrEmpty(node.Guid) || taken.Contains(node.Guid)
                ? Utils.GetUniqueHexNumber(taken, GuidLength)
                : node.Guid;
            taken.Add(guids[node]);
        }

        return [.. guids.Keys.Select(node => Write(node, guids))];
    }

    /// <summary>Every call makes nodes of its own.</summary>
    public static List<Node> DeserializeGraph(List<NodeData> nodes)
    {
        if (nodes.Count > ScriptLimits.MostNodes)
            throw new InvalidDataException($"A script can have {ScriptLimits.MostNodes} nodes at most.");
        var byGuid = new OrderedDictionary<string, Node>(nodes.Count);
        foreach (var record in nodes)
        {
            if (record.Guid is null) throw new InvalidDataException($"Node [{record.Name}] has no guid.");
            if (!byGuid.TryAdd(record.Guid, Read(record))) throw new InvalidDataException($"Two nodes have the guid [{record.Guid}].");
        }

        foreach (var record in nodes) Link(record, Find);
        return [.. byGuid.Values];

        Node Find(string? guid) => byGuid.GetValueOrDefault(guid ?? "")
            ?? throw new InvalidDataException($"No node has the guid [{guid}].");
    }

    /// <summary>Nodes and links together.</summary>
    public static int SizeOf(List<NodeData> nodes) => nodes.Sum(node => 1 + node.Connections.Count + node.RunNodeGuids.Count);

    public static string? SerializeValue(Node node) => Constant(node) is { Value: { } value } constant
        ? TransformUtils.GetTransform(constant.ValueType).Serialize(value, null)
        : null;

    public static void DeserializeValue(Node node, string? text)
    {
        if (Constant(node) is { } constant && !string.IsNullOrEmpty(text))
            constant.Value = TransformUtils.GetTransform(constant.ValueType).Deserialize(text, null);
    }

    private static IConstant? Constant(Node node) => node.Type is NodeType.Attribute or NodeType.Value
        ? node.Instance as IConstant ?? throw new InvalidDataException($"Node [{node.Name}] isn't a constant.")
        : null;

    private static NodeData Write(Node node, OrderedDictionary<Node, string> guids) => new()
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

    private static Node Read(NodeData record)
    {
        var node = new Node
        {
            Instance = Create<INode>(record.Id, "node"),
            Position = new Vector2(OnCanvas(record.Position.x), OnCanvas(record.Position.y)),
            Name = record.Name,
            Type = record.Type,
            Guid = record.Guid,
        };
        if (node is { Type: NodeType.Trigger, Instance: not ITrigger })
            throw new InvalidDataException($"Node [{node.Name}] isn't a trigger.");
        DeserializeValue(node, record.Value);
        return node;
    }

    private static float OnCanvas(float place) => float.IsNaN(place) ? 0 : Math.Clamp(place, -Farthest, Farthest);

    private static void Link(NodeData record, Func<string?, Node> find)
    {
        var node = find(record.Guid);
        if (record.NextNodeGuid is not null) node.NextRunNode = find(record.NextNodeGuid);
        foreach (var link in record.Connections)
        {
            var target = find(link.Node);
            var from = Socket(node, node.Outputs, link.From);
            var to = Socket(target, target.Inputs, link.To);
            var convertor = link.Convertor is null ? null : Create<IConvertor>(link.Convertor, "convertor");
            new PropertyConnection(node, target, from, to, convertor).Attach();
        }

        foreach (var link in record.RunNodeGuids)
        {
            var run = new RunConnection(find(link.Node), Socket(node, node.Runs, link.Field));
            node.AdditionalRunNodes.Add(run);
            run.Field.SetValue(node.Instance, run.OtherNode);
        }

        foreach (var target in node.RunTargets) target.PreviousRunNode = node;
    }

    /// <summary>Only sockets of the right kind count: a file must not reach any other member of a node.</summary>
    private static NodeField Socket(Node node, IReadOnlyList<NodeField> sockets, string? name) =>
        sockets.FirstOrDefault(socket => socket.Name == name)
        ?? throw new InvalidDataException($"Cannot find field with the name [{name}] in [{node.Instance.GetType()}]");

    private static T Create<T>(string? id, string kind)
    {
        id ??= "";
        var type = id.StartsWith(TypeSerializer.Prefix, StringComparison.Ordinal) ? TypeSerializer.Deserialize(id) : OldTypeNames.Find(id);
        if (!type.IsAssignableTo(typeof(T)) || type.ContainsGenericParameters) throw new InvalidDataException($"[{id}] isn't a {kind}.");
        return (T)Activator.CreateInstance(type)!;
    }
}
