using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Shows a row for each value, and lets the user choose one or several. Setting values in code raises no event.</summary>
public sealed class ListView : Component, IView
{
    private readonly List<ListViewItem> rows = [];
    private readonly UiBinding<IEnumerable<object?>> values;
    private readonly Pool<ListViewItem> pool;
    private readonly UiTheme theme = UiTheme.Current;
    private List<object?> options = [];
    private List<object?> chosen = [];

    /// <summary>Values that code has chosen, but that aren't among the options yet. They are chosen as soon as they are added.</summary>
    private List<object?> pendingChoice = [];
    private object? typed;

    /// <summary>Creates a row. Must be set before <see cref="List"/>.</summary>
    public Func<ListViewItem> CreateRow = static () => ListViewItem.WithText();

    public ListView()
    {
        List = new UiBinding<IEnumerable<object?>>(() => options, SetOptions) { Owner = this };
        values = new UiBinding<IEnumerable<object?>>(() => [.. chosen], SetChosen) { Owner = this };
        pool = new Pool<ListViewItem>(0, MakeRow, Show, static row => row.SceneObject.Active = false);
    }

    /// <summary>Raised for every click on a row, also when it changes nothing.</summary>
    public event Action<object?>? OnItemClicked;

    /// <summary>The values that the user can choose from.</summary>
    public IUiBinding<IEnumerable<object?>> List { get; }

    /// <summary>The chosen values, in the order of the rows.</summary>
    public IUiBinding<IEnumerable<object?>> Values => values;

    public IReadOnlyList<ListViewItem> Rows => rows;

    public bool AllowMultiple { get; set; }

    /// <summary>Whether the user may deselect the only chosen row. Setting it to false while none is chosen chooses the first.</summary>
    public bool AllowSwitchOff
    {
        get;
        set
        {
            field = value;
            if (!value && chosen.Count == 0 && options.Count > 0) ChooseAndReport([options[0]]);
        }
    }

    /// <summary>A few values side by side on a track, such as LOW, MEDIUM, HIGH.</summary>
    public static ListView Choice(Func<object?, string>? format = null)
    {
        var theme = UiTheme.Current;
        var (height, radius, padding, gap) =
            theme.IsEditor ? (theme.FieldHeight, theme.FieldRadius, 4f, 4f) : (60f, Style.SliderRadius, 6f, 0f);
        var track = Box(theme.Field, radius).Stroked(theme.Line, theme.Stroke).Named("Choice");
        track.AsRow(gap).Padded(padding).Sized(height: height, flexibleHeight: 0);
        return AddTo(track, () => ListViewItem.Segment(format));
    }

    /// <summary>Rows with check boxes, for choosing any number of values.</summary>
    public static ListView Ticks(Func<object?, string>? format = null)
    {
        var list = View<ListView>();
        list.CreateRow = () => ListViewItem.WithTickBox(format);
        list.AllowMultiple = true;
        return list;
    }

    /// <summary>Adds a list to an existing row, column or grid, which arranges the list's rows.</summary>
    public static ListView AddTo(Component layout, Func<ListViewItem> makeRow) =>
        layout.SceneObject.AddComponent<ListView>().With(list => list.CreateRow = makeRow);

    public ListView<T> As<T>() => TypedView.Of(this, ref typed, () => new ListView<T>(this));

    void IView.Build() => this.AsColumn(gap: theme.IsEditor ? 4 : Space.Tiny);

    private ListViewItem MakeRow()
    {
        using var hold = Waking.DeferAwake();
        using var usage = theme.MakeCurrent();
        var row = this.Add(CreateRow());
        return row.WhenClicked(() => Click(row.Value));
    }

    /// <summary>Shows a row from the pool. The order stays right, because the pool returns the row that was hidden last.</summary>
    private static void Show(ListViewItem row) => row.SceneObject.Active = true;

    /// <summary>Shows one row for each option. Rows that are no longer needed go into the pool.</summary>
    private void SetOptions(IEnumerable<object?>? list)
    {
        options = [.. list ?? []];
        while (rows.Count > options.Count)
        {
            pool.Put(rows[^1]);
            rows.RemoveAt(rows.Count - 1);
        }

        while (rows.Count < options.Count) rows.Add(pool.Get());
        for (var i = 0; i < rows.Count; i++) rows[i].Value = options[i];

        // Deselects values that are no longer available, and selects those that were chosen before they became available.
        UpdateChosen([.. chosen, .. pendingChoice]);
        pendingChoice.RemoveAll(chosen.Contains);
    }

    private void SetChosen(IEnumerable<object?>? newValues)
    {
        pendingChoice = [.. newValues ?? []];
        UpdateChosen([.. pendingChoice]);
        pendingChoice.RemoveAll(chosen.Contains);
    }

    /// <summary>Chooses these values, except for those that aren't among the options.</summary>
    private void UpdateChosen(HashSet<object?> newValues)
    {
        chosen = [.. options.Where(newValues.Contains).Distinct()];
        foreach (var row in rows) row.IsChosen = newValues.Contains(row.Value);
    }

    private void Click(object? value)
    {
        if (!chosen.Contains(value)) ChooseAndReport(AllowMultiple ? [.. chosen, value] : [value]);
        else if (AllowSwitchOff || chosen.Count > 1) ChooseAndReport(chosen.Except([value]));
        OnItemClicked?.Invoke(value);
    }

    private void ChooseAndReport(IEnumerable<object?> newValues)
    {
        SetChosen(newValues);
        values.ReportChoice([.. chosen]);
    }
}
