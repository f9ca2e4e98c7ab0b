namespace Rollendra.Game.Scripting;

/// <summary>Edits the graph of a script. Invalid changes throw, with a message for the user, and leave the graph unchanged.</summary>
public sealed class ScriptGraphEditor
{
    /// <summary>The first convertor that fits is used.</summary>
    private static readonly IConvertor[] convertors =
    [
        new ComponentToComponentConvertor(),
        new ComponentToObjectConvertor(),
        new FloatToIntConvertor(),
        new ObjectToComponentConvertor(),
        new IntToFloatConvertor(),
    ];

    /// <summary>Raised before a node or link is added or removed.</summary>
    public event Action? OnGraphChanging;

    /// <summary>Raised after a node or link was added or removed, or the whole graph was replaced.</summary>
    public event Action? OnGraphChanged;

    public List<Node> Graph
    {
        get;
        set
        {
            field = value;
            OnGraphChanged?.Invoke();
        }
    } = [];

    public IEnumerable<Node> Attributes => Graph.Where(node => node.Type == NodeType.Attribute);

    /// <summary>The graph, serialized to JSON.</summary>
    public string Text => JsonUtils.ToJson(Serializer.SerializeGraph(Graph))!;

    public void AddNode(Node node)
    {
        if (Graph.Contains(node)) throw new InvalidOperationException($"Node [{node.Name}] is already present");

        // Throws if the type of the node can't be saved, such as Property<Light>. Otherwise, saving the script would fail later.
        TypeSerializer.Serialize(node.Instance.GetType());
        OnGraphChanging?.Invoke();
        Graph.Add(node);
        OnGraphChanged?.Invoke();
    }

    /// <summary>Removes a node and its links.</summary>
    public void Remove(Node node)
    {
        OnGraphChanging?.Invoke();
        if (Graph.Remove(node))
        {
            foreach (var other in Graph)
            {
                if (other.NextRunNode == node) other.NextRunNode = null;
                other.AdditionalRunNodes.RemoveAll(link => link.OtherNode == node);
            }

            // Iterate over a copy, because Detach() removes the links from both lists.
            foreach (var link in node.Incomming.Concat(node.Outgoing).ToList()) link.Detach();
            foreach (var target in node.RunTargets) UpdatePreviousNode(target);
        }

        OnGraphChanged?.Invoke();
    }

    /// <summary>Sets the next node. Replaces an existing link.</summary>
    public void ConnectRuns(Node from, Node to)
    {
        CheckRunLink(from, to);
        OnGraphChanging?.Invoke();
        var oldNext = from.NextRunNode;
        from.NextRunNode = to;
        UpdatePreviousNode(oldNext);
        to.PreviousRunNode = from;
        OnGraphChanged?.Invoke();
    }

    /// <summary>Adds a branch to a node, such as the body of a loop.</summary>
    /// <param name="field">The run socket where the branch starts.</param>
    /// <param name="to">The first node of the branch.</param>
    public void ConnectRuns(Node from, NodeField field, Node to)
    {
        CheckRunLink(from, to);
        CheckSocket(from, from.Runs, field);
        OnGraphChanging?.Invoke();
        from.AdditionalRunNodes.Add(new RunConnection(to, field));
        to.PreviousRunNode = from;
        OnGraphChanged?.Invoke();
    }

    public void ConnectRuns(Node from, string fieldName, Node to)
    {
        CheckRunLink(from, to);
        ConnectRuns(from, FindSocket(from, from.Runs, fieldName), to);
    }

    /// <summary>Removes the link to the next node. A node has only one, so it isn't compared with <paramref name="to"/>.</summary>
    public void DisconnectRuns(Node from, Node to)
    {
        CheckNodes(from, to);
        OnGraphChanging?.Invoke();
        var oldNext = from.NextRunNode;
        from.NextRunNode = null;
        UpdatePreviousNode(oldNext);
        OnGraphChanged?.Invoke();
    }

    public void DisconnectRuns(Node from, NodeField field, Node to)
    {
        CheckNodes(from, to);
        var link = new RunConnection(to, field);
        if (!from.AdditionalRunNodes.Contains(link)) throw NotConnectedError();
        OnGraphChanging?.Invoke();
        from.AdditionalRunNodes.Remove(link);
        UpdatePreviousNode(to);
        OnGraphChanged?.Invoke();
    }

    /// <summary>Links an output to an input. Does nothing if the types are incompatible and there is no convertor for them.</summary>
    public void ConnectProperties(Node from, NodeField fromField, Node to, NodeField toField)
    {
        CheckNodes(from, to);
        CheckSocket(from, from.Outputs, fromField);
        CheckSocket(to, to.Inputs, toField);
        if (FindLink(from, fromField, to, toField) is not null) throw new InvalidOperationException("Connection already exist.");
        if (to.Incomming.Exists(link => link.ToField == toField)) throw new InvalidOperationException("Input socket is already occupied.");

        var needsConvertor = !toField.Type.IsAssignableFrom(fromField.Type);
        var convertor = needsConvertor ? FindConvertor(fromField.Type, toField.Type) : null;
        if (needsConvertor && convertor is null) return;

        OnGraphChanging?.Invoke();
        new PropertyConnection(from, to, fromField, toField, convertor).Attach();
        OnGraphChanged?.Invoke();
    }

    public void ConnectProperties(Node from, string outputName, Node to, string inputName) =>
        ConnectProperties(from, FindSocket(from, from.Outputs, outputName), to, FindSocket(to, to.Inputs, inputName));

    public void DisconnectProperties(Node from, NodeField fromField, Node to, NodeField toField)
    {
        CheckNodes(from, to);
        var link = FindLink(from, fromField, to, toField) ?? throw NotConnectedError();
        OnGraphChanging?.Invoke();
        link.Detach();
        OnGraphChanged?.Invoke();
    }

    private static IConvertor? FindConvertor(Type from, Type to) =>
        Array.Find(convertors, convertor => convertor.FromType.IsAssignableFrom(from) && convertor.ToType.IsAssignableFrom(to));

    private static PropertyConnection? FindLink(Node from, NodeField fromField, Node to, NodeField toField) =>
        from.Outgoing.Find(link => link.FromField == fromField && link.ToNode == to && link.ToField == toField);

    /// <summary>Updates the previous node after a run link to the node was removed. There may be another link to it.</summary>
    private void UpdatePreviousNode(Node? node) => node?.PreviousRunNode = Graph.FindLast(other => other.RunTargets.Contains(node));

    private void CheckNodes(params ReadOnlySpan<Node> nodes)
    {
        foreach (var node in nodes)
            if (!Graph.Contains(node)) throw new InvalidOperationException($"Node [{node.Name}] does not exist in graph.");
    }

    /// <summary>
    /// Throws if a run link between the nodes could create a loop, i.e. if the paths that start at them reach any node twice. This also
    /// rejects paths that only join.
    /// </summary>
    private void CheckRunLink(Node from, Node to)
    {
        CheckNodes(from, to);
        var reached = new HashSet<Node>();
        var pending = new Queue<Node>([from, to]);
        while (pending.TryDequeue(out var node))
        {
            if (!reached.Add(node)) throw new InvalidOperationException("Loops are illegal");
            foreach (var target in node.RunTargets) pending.Enqueue(target);
        }
    }

    private static void CheckSocket(Node node, IReadOnlyList<NodeField> sockets, NodeField field)
    {
        if (!sockets.Contains(field)) throw MissingSocketError(node, field.Name);
    }

    private static NodeField FindSocket(Node node, IReadOnlyList<NodeField> sockets, string name) =>
        sockets.FirstOrDefault(socket => socket.Name.Equals(name, StringComparison.OrdinalIgnoreCase))
        ?? throw MissingSocketError(node, name);

    private static InvalidOperationException MissingSocketError(Node node, string name) =>
        new($"field [{name}] does not exist on node [{node.Instance.GetType().GetSimpleAliasName()}]");

    private static InvalidOperationException NotConnectedError() => new("Connection does not exist.");
}
