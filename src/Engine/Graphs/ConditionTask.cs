namespace Rollendra.Engine.Graphs;

/// <summary>A condition for going from one state to another.</summary>
public abstract class ConditionTask : GraphTask
{
    public abstract bool Check();
}
