namespace Rollendra.Game.Ui;

/// <summary>A list editor seen as one of items of one type. Making and changing items is its owner's business.</summary>
public sealed class ListEditor<T>
{
    private Action<Action<T>>? create;
    private Action<T, Action<T>>? edit;

    internal ListEditor(ListEditor backing)
    {
        Backing = backing;
        List = backing.List.Typed<T>();
        backing.OnDeleted += items => OnDeletedEvent?.Invoke(items.Cast<T>().ToList());
    }

    /// <summary>Hands over what appends an item; it may be called later, or never.</summary>
    public event Action<Action<T>> OnCreateEvent
    {
        add
        {
            create += value;
            Backing.Create = append => create?.Invoke(item => append(item));
        }
        remove => create -= value;
    }

    /// <summary>Hands over the chosen item and what puts another one in its place, unless it is gone by then.</summary>
    public event Action<T, Action<T>> OnEditEvent
    {
        add
        {
            edit += value;
            Backing.Edit = (item, replace) => edit?.Invoke((T)item!, edited => replace(edited));
        }
        remove => edit -= value;
    }

    /// <summary>Raised before the items go.</summary>
    public event Action<IEnumerable<T>>? OnDeletedEvent;

    /// <summary>Is asked before an item goes.</summary>
    public Func<T, Task<bool>> MayDelete
    {
        set => Backing.MayDelete = item => value((T)item!);
    }

    public ListEditor Backing { get; }

    public IUiBinding<IEnumerable<T>> List { get; }
}
