namespace Rollendra.Game.Scripting;

/// <summary>The behaviour of a node. Its sockets are the public fields with [Input], [Output] or [Run].</summary>
public interface INode
{
    /// <summary>Called once before the script starts. Fields with [Context] are already set.</summary>
    void Init();

    /// <summary>
    /// Raised by the node to run a branch, such as the body of a loop. The argument is the first node of the branch. The branch runs before
    /// the call returns.
    /// </summary>
    event Action<Node> OnNodeRun;

    /// <param name="token">The node has to complete it once, when it has finished.</param>
    void Run(NodeRunToken token);
}

/// <summary>A node that starts a run path when an event occurs.</summary>
public interface ITrigger : INode
{
    bool Enabled { set; }

    event Action OnFire;
}

/// <summary>A constant of any type.</summary>
public interface IConstant : INode
{
    Type ValueType { get; }
    object? Value { get; set; }
}
