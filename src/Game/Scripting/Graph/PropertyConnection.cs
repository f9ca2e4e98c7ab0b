namespace Rollendra.Game.Scripting;

/// <summary>A data link from an output of one node to an input of another. Both nodes have it in their list of links.</summary>
public sealed class PropertyConnection(Node fromNode, Node toNode, NodeField fromField, NodeField toField, IConvertor? convertor)
{
    private Action<INode, INode>? copyValue;

    public Node FromNode { get; } = fromNode;
    public Node ToNode { get; } = toNode;
    public NodeField FromField { get; } = fromField;
    public NodeField ToField { get; } = toField;
    public IConvertor? Convertor { get; } = convertor;

    internal void Attach()
    {
        FromNode.Outgoing.Add(this);
        ToNode.Incomming.Add(this);
    }

    internal void Detach()
    {
        FromNode.Outgoing.Remove(this);
        ToNode.Incomming.Remove(this);
    }

    /// <summary>Copies the current value of the output to the input.</summary>
    internal void CopyValue()
    {
        copyValue ??= CopyFunctionCache.GetCopyFunction(this);
        copyValue(FromNode.Instance, ToNode.Instance);
    }
}
