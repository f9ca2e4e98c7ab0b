namespace Rollendra.Game.Ui;

/// <summary>A combo box for values of one type.</summary>
public sealed class Combobox<T>
{
    internal Combobox(Combobox backing)
    {
        Backing = backing;
        List = backing.List.Typed<T>();
        Selected = backing.Selected.Typed<T>();
    }

    public Combobox Backing { get; }

    public IUiBinding<IEnumerable<T>> List { get; }

    public IUiBinding<T> Selected { get; }
}
