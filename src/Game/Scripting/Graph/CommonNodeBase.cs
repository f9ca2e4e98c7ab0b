using System.Runtime.CompilerServices;

namespace Rollendra.Game.Scripting;

/// <summary>The base of all node classes. Nodes that don't finish at once derive from it directly, all others from NodeBase.</summary>
public abstract class CommonNodeBase : INode
{
    public event Action<Node>? OnNodeRun;

    /// <summary>The interpreter that runs the node; null if there is none.</summary>
    internal ScriptRuntime? Runtime { get; set; }

    public virtual void Init() { }

    public abstract void Run(NodeRunToken token);

    protected void TriggerNodeRun(Node? node)
    {
        if (node is not null) OnNodeRun?.Invoke(node);
    }

    /// <summary>Counts work beyond that of a plain node. Throws if the script has done too much.</summary>
    protected void SpendSteps(int steps) => Runtime?.SpendSteps(steps);

    /// <summary>Returns whether an input is finite. If not, for example after a division by zero, tells the author.</summary>
    protected bool CheckFinite(Vector3 input, [CallerArgumentExpression(nameof(input))] string name = "") =>
        CheckFinite(input.x, name) && CheckFinite(input.y, name) && CheckFinite(input.z, name);

    protected bool CheckFinite(float input, [CallerArgumentExpression(nameof(input))] string name = "")
    {
        if (float.IsFinite(input)) return true;
        Runtime?.Warn($"[{name}] is infinite or not a number. Was something divided by zero?");
        return false;
    }

    /// <summary>Returns an input that the node can't work without. Throws if it's empty.</summary>
    protected static T Require<T>(T? input, [CallerArgumentExpression(nameof(input))] string name = "") where T : class =>
        input is null or EngineObject { IsAlive: false }
            ? throw new InvalidOperationException($"[{name.TrimStart('@')}] is empty.")
            : input;
}
