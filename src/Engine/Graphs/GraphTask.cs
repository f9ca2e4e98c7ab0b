using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphs;

/// <summary>Base class for the actions and conditions of a state machine.</summary>
public abstract class GraphTask
{
    /// <summary>The state machine that runs the task.</summary>
    protected Component Owner { get; private set; } = null!;

    protected Transform Transform => Owner.Transform;

    public virtual void Bind(Component owner) => Owner = owner;
}
