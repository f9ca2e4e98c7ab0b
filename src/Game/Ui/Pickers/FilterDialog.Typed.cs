/*
 * Forwards settings and events to the untyped dialog, so a change made through either one shows in
 * both.
 */
namespace Rollendra.Game.Ui;

/// <summary>Gives typed access to a <see cref="FilterDialog"/>, whose values are objects.</summary>
public sealed class FilterDialog<T>
{
    internal FilterDialog(FilterDialog backing)
    {
        Backing = backing;
        List = backing.List.Typed<T>();
        // The cast throws if the chosen value isn't a T, or if it is null and T is a non-nullable
        // value type.
        backing.OnSelected += value => OnSelected?.Invoke((T)value!);
        backing.OnClosed += () => OnClosed?.Invoke();
    }

    public event Action<T>? OnSelected;

    public event Action? OnClosed;

    public FilterDialog Backing { get; }

    public IUiBinding<IEnumerable<T>> List { get; }

    public float Height
    {
        get => Backing.Height;
        set => Backing.Height = value;
    }

    public float Width
    {
        get => Backing.Width;
        set => Backing.Width = value;
    }

    public int Limit
    {
        get => Backing.limit;
        set
        {
            Backing.limit = value;
            // The limit is a plain field, so the results must be computed again here.
            Backing.Refresh();
        }
    }

    /// <summary>In seconds.</summary>
    public float SearchDelay
    {
        get => Backing.Search.DelayMilliseconds / 1000f;
        // Rounds to whole milliseconds: 0.25 becomes 250, and 0.0004 becomes 0.
        set => Backing.Search.DelayMilliseconds = (int)MathF.Round(value * 1000);
    }
}
