namespace Rollendra.Engine.Graphs;

/// <summary>A value on a blackboard. A task whose parameter must be shared with others asks for this type.</summary>
public sealed class Variable<T> : Parameter<T>
{
    internal Variable()
    {
    }
}
