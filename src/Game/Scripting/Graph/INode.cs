namespace Rollendra.Game.Scripting;

/// <summary>What a node does. Its sockets are its marked public fields.</summary>
public interface INode
{
    /// <summary>Once, after it has its context and before anything runs.</summary>
    void Init();

    /// <summary>Asks for the side path that starts at a node; it has run when the call returns.</summary>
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
