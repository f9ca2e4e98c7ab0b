namespace Rollendra.Game.Ui;

/// <summary>Gives typed access to a <see cref="ListView"/>, whose values are objects.</summary>
public sealed class ListView<T>
{
    internal ListView(ListView backing)
    {
        Backing = backing;
        List = backing.List.Typed<T>();
        Values = backing.Values.Typed<T>();

        // Filter() converts the values of a binding.
        Value = backing.Values.Filter<IEnumerable<object?>, T>(
            getter: chosen => chosen.Cast<T>().FirstOrDefault()!,
            setter: value => value is null ? [] : [value]);
    }

    public ListView Backing { get; }

    /// <summary>The values that the user can choose from.</summary>
    public IUiBinding<IEnumerable<T>> List { get; }

    /// <summary>The first chosen value, or the type's default if none is chosen.</summary>
    public IUiBinding<T> Value { get; }

    public IUiBinding<IEnumerable<T>> Values { get; }

    public bool AllowMultiple
    {
        get => Backing.AllowMultiple;
        set => Backing.AllowMultiple = value;
    }
}
