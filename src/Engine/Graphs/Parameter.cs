namespace Rollendra.Engine.Graphs;

/// <summary>A value that a task reads or writes: a constant, a variable of the blackboard, or the result of a function.</summary>
public class Parameter<T>
{
    [Scene.Stored] private T value = default!;
    private Func<T>? compute;

    public T Value
    {
        get => compute == null ? value : compute();
        set => this.value = value;
    }

    public static implicit operator Parameter<T>(T constant) => new() { value = constant };

    /// <summary>Creates a parameter that calls the function each time its value is read.</summary>
    public static Parameter<T> From(Func<T> compute) => new() { compute = compute };
}
