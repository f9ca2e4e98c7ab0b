namespace Rollendra.Game.Ui;

/// <summary>Gives typed access to a <see cref="Combobox"/>, whose values are objects.</summary>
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
