namespace Rollendra.Game.Scripting;

/// <summary>The base of nodes that are done when they return.</summary>
public abstract class NodeBase : CommonNodeBase
{
    public sealed override void Run(NodeRunToken token)
    {
        Run();
        token.Complete();
    }

    public abstract void Run();
}
