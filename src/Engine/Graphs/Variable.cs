namespace Rollendra.Engine.Graphs;

/// <summary>A value on a blackboard. A task takes this type instead of a plain parameter if it must share the value with others.</summary>
public sealed class Variable<T> : Parameter<T>
{
    internal Variable()
    {
    }
}
