using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphs;

/// <summary>An action or condition of a graph, which works for the object that the graph belongs to.</summary>
public abstract class GraphTask
{
    /// <summary>The component that runs the task.</summary>
    protected Component Owner { get; private set; } = null!;

    protected Transform Transform => Owner.Transform;

    public virtual void Bind(Component owner) => Owner = owner;
}
