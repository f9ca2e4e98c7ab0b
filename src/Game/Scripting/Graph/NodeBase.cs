namespace Rollendra.Game.Scripting;

/// <summary>Base class of synchronous nodes: they have finished when <see cref="Run()"/> returns.</summary>
public abstract class NodeBase : CommonNodeBase
{
    public sealed override void Run(NodeRunToken token)
    {
        Run();
        token.Complete();
    }

    public abstract void Run();
}
