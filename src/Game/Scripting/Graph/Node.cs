namespace Rollendra.Game.Scripting;

/// <summary>
/// A node of a script with its links. Data links pass values from outputs to inputs. Run links determine which node runs next. The values
/// of the sockets are stored in <see cref="Instance"/>.
/// </summary>
public sealed class Node
{
    private NodeFields fields = NodeFields.None;

    /// <summary>Position on the editor's canvas.</summary>
    public Vector2 Position;

    /// <summary>For attribute nodes, this is also the name of the block's attribute.</summary>
    public string? Name;
    public string? Guid;
    public NodeType Type;
    public Node? NextRunNode;

    /// <summary>The node whose run link leads here. If there are several, this is one of them.</summary>
    public Node? PreviousRunNode;

    /// <summary>Links to the branches of this node, such as the body of a loop.</summary>
    public List<RunConnection> AdditionalRunNodes { get; } = [];
    public List<PropertyConnection> Outgoing { get; } = [];

    /// <summary>The order of the links determines in which order their source nodes run.</summary>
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

    /// <summary>The targets of all run links: the next node, followed by the first node of each branch.</summary>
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
