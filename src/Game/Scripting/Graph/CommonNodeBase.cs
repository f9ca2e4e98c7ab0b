using System.Runtime.CompilerServices;

namespace Rollendra.Game.Scripting;

/// <summary>Base class of all nodes. Only asynchronous nodes derive from it directly, all others from <see cref="NodeBase"/>.</summary>
public abstract class CommonNodeBase : INode
{
    public event Action<Node>? OnNodeRun;

    /// <summary>The runtime that executes the node. Null for nodes that are only edited.</summary>
    internal ScriptRuntime? Runtime { get; set; }

    public virtual void Init() { }

    public abstract void Run(NodeRunToken token);

    protected void TriggerNodeRun(Node? node)
    {
        if (node is not null) OnNodeRun?.Invoke(node);
    }

    /// <summary>Charges the script for work that takes longer than a plain node. Throws if it exceeds <see cref="ScriptLimits"/>.</summary>
    protected void SpendSteps(int steps) => Runtime?.SpendSteps(steps);

    /// <summary>Returns whether an input is finite. Otherwise, reports a warning to the author of the script.</summary>
    protected bool CheckFinite(Vector3 input, [CallerArgumentExpression(nameof(input))] string name = "") =>
        CheckFinite(input.x, name) && CheckFinite(input.y, name) && CheckFinite(input.z, name);

    protected bool CheckFinite(float input, [CallerArgumentExpression(nameof(input))] string name = "")
    {
        if (float.IsFinite(input)) return true;
        Runtime?.Warn($"[{name}] is infinite or not a number. Was something divided by zero?");
        return false;
    }

    /// <summary>Returns the input. Throws if it's null or a destroyed object.</summary>
    protected static T Require<T>(T? input, [CallerArgumentExpression(nameof(input))] string name = "") where T : class =>
        input is null or EngineObject { IsAlive: false }
            ? throw new InvalidOperationException($"[{name.TrimStart('@')}] is empty.")
            : input;
}
