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

    /// <summary>A division by zero leaves numbers that place nothing; the author is told where they arrive.</summary>
    protected bool IsFinite(Vector3 input, [CallerArgumentExpression(nameof(input))] string name = "") =>
        IsFinite(input.x, name) && IsFinite(input.y, name) && IsFinite(input.z, name);

    protected bool IsFinite(float input, [CallerArgumentExpression(nameof(input))] string name = "")
    {
        if (float.IsFinite(input)) return true;
        Runtime?.Complain($"[{name}] is endless or no number. Was something divided by zero?");
        return false;
    }

    /// <summary>An input without which the node can't work.</summary>
    protected static T Need<T>(T? input, [CallerArgumentExpression(nameof(input))] string name = "") where T : class =>
        input is null or EngineObject { IsAlive: false }
            ? throw new InvalidOperationException($"[{name.TrimStart('@')}] is empty.")
            : input;
}
