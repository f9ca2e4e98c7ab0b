namespace Rollendra.Game.Scripting;

/// <summary>The base of nodes whose work is done when <see cref="Run()"/> returns.</summary>
public abstract class NodeBase : CommonNodeBase
{
    public sealed override void Run(NodeRunToken token)
    {
        Run();
        token.Complete();
    }

    public abstract void Run();
}
