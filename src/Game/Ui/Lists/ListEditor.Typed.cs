namespace Rollendra.Game.Ui;

/// <summary>A list editor for items of one type. Event handlers have to create and edit the items.</summary>
public sealed class ListEditor<T>
{
    private Action<Action<T>>? create;
    private Action<T, Action<T>>? edit;

    internal ListEditor(ListEditor backing)
    {
        Backing = backing;
        List = backing.List.Typed<T>();
        backing.OnDeleting += items => OnDeletedEvent?.Invoke(items.Cast<T>().ToList());
    }

    /// <summary>Raised to create an item. The handler gets an action that adds the item, and may call it later or never.</summary>
    public event Action<Action<T>> OnCreateEvent
    {
        add
        {
            create += value;
            Backing.Create = append => create?.Invoke(item => append(item));
        }
        remove => create -= value;
    }

    /// <summary>Raised to edit the chosen item. The handler gets the item, and an action that replaces it if it still exists.</summary>
    public event Action<T, Action<T>> OnEditEvent
    {
        add
        {
            edit += value;
            Backing.Edit = (item, replace) => edit?.Invoke((T)item!, edited => replace(edited));
        }
        remove => edit -= value;
    }

    /// <summary>Raised before the items are removed.</summary>
    public event Action<IEnumerable<T>>? OnDeletedEvent;

    /// <summary>Called before an item is removed. If it returns false, the item stays.</summary>
    public Func<T, Task<bool>> MayDelete
    {
        set => Backing.MayDelete = item => value((T)item!);
    }

    public ListEditor Backing { get; }

    public IUiBinding<IEnumerable<T>> List { get; }
}
