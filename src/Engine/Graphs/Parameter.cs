namespace Rollendra.Engine.Graphs;

/// <summary>What a task reads or writes: a constant, a variable of the blackboard, or something worked out from those.</summary>
public class Parameter<T>
{
    [Scene.Stored] private T value = default!;
    private Func<T>? derive;

    public T Value
    {
        get => derive == null ? value : derive();
        set => this.value = value;
    }

    public static implicit operator Parameter<T>(T constant) => new() { value = constant };

    /// <summary>A parameter whose value is worked out anew each time it is read.</summary>
    public static Parameter<T> From(Func<T> derive) => new() { derive = derive };
}
