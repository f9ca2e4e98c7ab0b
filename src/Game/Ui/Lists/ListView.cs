using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Shows a row for each value, and lets the user choose one or several. Setting values in code raises no event.</summary>
public sealed class ListView : Component, IView
{
    private readonly List<ListViewItem> rows = [];
    private readonly UiBinding<IEnumerable<object?>> values;
    private readonly Pool<ListViewItem> pool;
    private readonly UiTheme theme = UiTheme.Current;
    private List<object?> offered = [];
    private List<object?> chosen = [];

    /// <summary>Values that code has chosen before the list had rows for them.</summary>
    private List<object?> notYetOffered = [];
    private object? typed;

    /// <summary>Makes a row; set it before the list gets its values.</summary>
    public Func<ListViewItem> itemPrefab = static () => ListViewItem.WithText();

    public ListView()
    {
        List = new UiBinding<IEnumerable<object?>>(() => offered, SetOffered) { Owner = this };
        values = new UiBinding<IEnumerable<object?>>(() => [.. chosen], SetChosen) { Owner = this };
        pool = new Pool<ListViewItem>(0, MakeRow, Show, static row => row.SceneObject.Active = false);
    }

    /// <summary>Raised for every click on a row, also when it changes nothing.</summary>
    public event Action<object?>? OnItemClicked;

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
            if (!value && chosen.Count == 0 && offered.Count > 0) ChooseAndReport([offered[0]]);
        }
    }

    /// <summary>A few values side by side on a track, such as LOW, MEDIUM, HIGH.</summary>
    public static ListView Choice(Func<object?, string>? format = null)
    {
        var theme = UiTheme.Current;
        var inset = theme.IsWork ? 4 : 6;
        var radius = theme.IsWork ? theme.FieldRadius : Style.SliderRadius;
        var track = Box(theme.Field, radius).Stroked(theme.Line, theme.Stroke).Named("Choice");
        track.AsRow(gap: theme.IsWork ? inset : 0).Padded(inset).Sized(height: theme.IsWork ? theme.FieldHeight : 60, flexibleHeight: 0);
        return On(track, () => ListViewItem.Segment(format));
    }

    /// <summary>Rows with tick boxes, of which any number can be ticked.</summary>
    public static ListView Ticks(Func<object?, string>? format = null)
    {
        var list = View<ListView>();
        list.itemPrefab = () => ListViewItem.WithTickBox(format);
        list.AllowMultiple = true;
        return list;
    }

    /// <summary>Turns any row, column or grid into a list.</summary>
    public static ListView On(Component layout, Func<ListViewItem> makeRow) =>
        layout.SceneObject.AddComponent<ListView>().With(list => list.itemPrefab = makeRow);

    public ListView<T> As<T>() => TypedView.Of(this, ref typed, () => new ListView<T>(this));

    void IView.Build() => this.AsColumn(gap: theme.IsWork ? 4 : Space.Tiny);

    private ListViewItem MakeRow()
    {
        using var hold = Waking.HoldBack();
        using var usage = theme.Use();
        var row = this.Add(itemPrefab());
        return row.WhenClicked(() => Click(row.Value));
    }

    /// <summary>The row needn't be moved: rows go into the pool from the end of the list, and so come out in their old order.</summary>
    private static void Show(ListViewItem row) => row.SceneObject.Active = true;

    /// <summary>Shows one row for each value of the list. Rows that are no longer needed go into the pool.</summary>
    private void SetOffered(IEnumerable<object?>? list)
    {
        offered = [.. list ?? []];
        while (rows.Count > offered.Count)
        {
            pool.Put(rows[^1]);
            rows.RemoveAt(rows.Count - 1);
        }

        while (rows.Count < offered.Count) rows.Add(pool.Get());
        for (var i = 0; i < rows.Count; i++) rows[i].Value = offered[i];
        UpdateChosen([.. chosen, .. notYetOffered]);
        notYetOffered.RemoveAll(chosen.Contains);
    }

    private void SetChosen(IEnumerable<object?>? newValues)
    {
        notYetOffered = [.. newValues ?? []];
        UpdateChosen([.. notYetOffered]);
        notYetOffered.RemoveAll(chosen.Contains);
    }

    /// <summary>Chooses those of the wanted values that are offered.</summary>
    private void UpdateChosen(HashSet<object?> newValues)
    {
        chosen = [.. offered.Where(newValues.Contains).Distinct()];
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
