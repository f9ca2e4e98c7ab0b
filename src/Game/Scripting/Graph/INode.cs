namespace Rollendra.Game.Scripting;

/// <summary>What a node does. Its sockets are its public fields that are marked as inputs, outputs or runs.</summary>
public interface INode
{
    /// <summary>Called once, when the node has its context and before anything runs.</summary>
    void Init();

    /// <summary>
    /// The node raises this event to run the side path that starts at the given node. The path has run when the call returns.
    /// </summary>
    event Action<Node> OnNodeRun;

    /// <param name="token">To be completed once, when the work is done.</param>
    void Run(NodeRunToken token);
}

/// <summary>A node at which a run begins.</summary>
public interface ITrigger : INode
{
    bool Enabled { set; }

    event Action OnFire;
}

/// <summary>A constant, whatever its type.</summary>
public interface IConstant : INode
{
    Type ValueType { get; }
    object? Value { get; set; }
}
