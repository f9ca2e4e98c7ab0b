using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphs;

/// <summary>Something that a graph does or asks on behalf of the object that owns it.</summary>
public abstract class GraphTask
{
    /// <summary>The component that runs the task.</summary>
    protected Component Owner { get; private set; } = null!;

    protected Transform Transform => Owner.Transform;

    public virtual void Bind(Component owner) => Owner = owner;
}
