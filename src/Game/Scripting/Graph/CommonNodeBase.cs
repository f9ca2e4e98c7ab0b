using System.Runtime.CompilerServices;

namespace Rollendra.Game.Scripting;

/// <summary>The base of all node classes; those that finish later derive from it directly.</summary>
public abstract class CommonNodeBase : INode
{
    public event Action<Node>? OnNodeRun;

    /// <summary>None while the node belongs to no interpreter.</summary>
    internal ScriptRuntime? Runtime { get; set; }

    public virtual void Init() { }

    public abstract void Run(NodeRunToken token);

    protected void TriggerNodeRun(Node? node)
    {
        if (node is not null) OnNodeRun?.Invoke(node);
    }

    /// <summary>For work beyond that of a plain node; it doesn't return when the script has done too much.</summary>
    protected void Spend(int steps) => Runtime?.Spend(steps);

    /// <summary>An input without which the node can't work.</summary>
    protected static T Need<T>(T? input, [CallerArgumentExpression(nameof(input))] string name = "") where T : class =>
        input is null or EngineObject { IsAlive: false }
            ? throw new InvalidOperationException($"[{name.TrimStart('@')}] is empty.")
            : input;
}
