namespace Rollendra.Game.Ui;

/// <summary>A picker field seen as one of values of one type.</summary>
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

    /// <summary>The text that is shown and searched for a value.</summary>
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
