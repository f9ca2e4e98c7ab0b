namespace Rollendra.Engine.Graphs;

/// <summary>A question on which the way from one state to another depends.</summary>
public abstract class ConditionTask : GraphTask
{
    public abstract bool Check();
}
