namespace Rollendra.Game.Scripting;

/// <summary>One node of a script with its links; the values of its sockets live in its <see cref="Instance"/>.</summary>
public sealed class Node
{
    private NodeFields fields = NodeFields.None;

    /// <summary>On the editor's canvas.</summary>
    public Vector2 Position;

    /// <summary>For an attribute node also the name of the block's attribute.</summary>
    public string? Name;
    public string? Guid;
    public NodeType Type;
    public Node? NextRunNode;

    /// <summary>The node that makes this one run. If there are several, the one that was linked last.</summary>
    public Node? PreviousRunNode;

    /// <summary>The links that start side paths at this node.</summary>
    public List<RunConnection> AdditionalRunNodes { get; } = [];
    public List<PropertyConnection> Outgoing { get; } = [];

    /// <summary>The nodes from which these links come are computed in the order of the list.</summary>
    public List<PropertyConnection> Incomming { get; } = [];

    public INode Instance
    {
        get;
        set
        {
            field = value;
            if (value is not null) fields = NodeFields.Of(value.GetType());
        }
    } = null!;

    public IReadOnlyList<NodeField> Inputs => fields.Inputs;
    public IReadOnlyList<NodeField> Outputs => fields.Outputs;
    public IReadOnlyList<NodeField> Runs => fields.Runs;

    public GraphContext? Context
    {
        set
        {
            foreach (var socket in fields.Contexts) socket.SetValue(Instance, value);
        }
    }

    /// <summary>All nodes that this one makes run: the next node first, then the first nodes of its side paths.</summary>
    public IEnumerable<Node> RunTargets
    {
        get
        {
            if (NextRunNode is not null) yield return NextRunNode;
            foreach (var link in AdditionalRunNodes) yield return link.OtherNode;
        }
    }

    public override string? ToString() => Name;
}
