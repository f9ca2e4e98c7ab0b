namespace Rollendra.Engine.Graphs;

/// <summary>A variable of a blackboard. Tasks take this type instead of <see cref="Parameter{T}"/> to share a value.</summary>
public sealed class Variable<T> : Parameter<T>
{
    internal Variable()
    {
    }
}
