namespace Rollendra.Engine.Graphs;

/// <summary>The condition of a transition between two states.</summary>
public abstract class ConditionTask : GraphTask
{
    public abstract bool Check();
}
