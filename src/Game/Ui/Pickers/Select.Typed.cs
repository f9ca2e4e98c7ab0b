namespace Rollendra.Game.Ui;

/// <summary>Gives typed access to a <see cref="Select"/> field, whose values are objects.</summary>
public sealed class Select<T>
{
    internal Select(Select backing)
    {
        Backing = backing;
        List = backing.List.Typed<T>();
        Value = backing.Selected.Typed<T>();
    }

    public Select Backing { get; }

    public IUiBinding<IEnumerable<T>> List { get; }

    public IUiBinding<T> Value { get; }

    /// <summary>Returns the text by which a value is shown and searched.</summary>
    public Func<T, string>? Filter
    {
        get;
        set
        {
            field = value;
            Backing.Format = value is null ? null : item => value((T)item!);
        }
    }
}
