namespace Rollendra.Game.Scripting;

/// <summary>Edits the graph of an open script. A change that isn't allowed throws, with a message, and leaves the graph as it is.</summary>
public sealed class ScriptGraphEditor
{
    /// <summary>In the order in which they are tried.</summary>
    private static readonly IConvertor[] convertors =
    [
        new ComponentToComponentConvertor(),
        new ComponentToObjectConvertor(),
        new FloatToIntConvertor(),
        new ObjectToComponentConvertor(),
        new IntToFloatConvertor(),
    ];

    /// <summary>A node or link is about to come or go.</summary>
    public event Action? OnGraphChanging;

    /// <summary>A node or link came or went, or the whole graph was replaced.</summary>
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

    /// <summary>The nodes as a file would hold them.</summary>
    public string Text => JsonUtils.ToJson(Serializer.SerializeGraph(Graph))!;

    public void AddNode(Node node)
    {
        if (Graph.Contains(node)) throw new InvalidOperationException($"Node [{node.Name}] is already present");

        // Throws for a class without a stored key, such as Property<Light>. With such a node, the whole script could not be saved.
        TypeSerializer.Serialize(node.Instance.GetType());
        OnGraphChanging?.Invoke();
        Graph.Add(node);
        OnGraphChanged?.Invoke();
    }

    /// <summary>Removes a node together with all its links.</summary>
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

            // A copy, because detaching removes the links from both lists.
            foreach (var link in node.Incomming.Concat(node.Outgoing).ToList()) link.Detach();
            foreach (var target in node.RunTargets) UpdatePreviousNode(target);
        }

        OnGraphChanged?.Invoke();
    }

    /// <summary>Replaces the link to the next node, if there is one.</summary>
    public void ConnectRuns(Node from, Node to)
    {
        CheckRunLink(from, to);
        OnGraphChanging?.Invoke();
        var replaced = from.NextRunNode;
        from.NextRunNode = to;
        UpdatePreviousNode(replaced);
        to.PreviousRunNode = from;
        OnGraphChanged?.Invoke();
    }

    /// <summary>Starts a side path: links one of the node's run sockets to the first node of that path.</summary>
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

    public void DisconnectRuns(Node from, Node to)
    {
        CheckNodes(from, to);
        OnGraphChanging?.Invoke();
        var next = from.NextRunNode;
        from.NextRunNode = null;
        UpdatePreviousNode(next);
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

    /// <summary>Does nothing when the types neither fit nor can be converted.</summary>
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

    /// <summary>Call it for a node that lost a run link. Another node may still lead to it, and then becomes its previous node.</summary>
    private void UpdatePreviousNode(Node? node) => node?.PreviousRunNode = Graph.FindLast(other => other.RunTargets.Contains(node));

    private void CheckNodes(params ReadOnlySpan<Node> nodes)
    {
        foreach (var node in nodes)
            if (!Graph.Contains(node)) throw new InvalidOperationException($"Node [{node.Name}] does not exist in graph.");
    }

    /// <summary>
    /// Throws if the paths that start at the two nodes reach any node twice. The link could then close a loop. (Paths that only join are
    /// refused too.)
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
