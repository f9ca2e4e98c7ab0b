using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A list with buttons that add, edit, move and delete items. It doesn't change the list that it is given, but a copy.</summary>
public sealed class ListEditor : Component, IView
{
    private const int MinRowsSeen = 2;
    private const float MaxRowsSeen = 6.5f;

    /// <summary>Returns an item's text. If null, the item's ToString() is shown in capitals.</summary>
    public Func<object?, string>? Format;

    /// <summary>Creates a row. Must be set before the items.</summary>
    public Func<ListViewItem>? CreateRow;

    /// <summary>Called before an item is removed. If it returns false, the item stays.</summary>
    public Func<object?, Task<bool>>? MayDelete;

    private readonly UiTheme theme = UiTheme.Current;
    private readonly UiBinding<IEnumerable<object?>> items;

    /// <summary>The items are stored only in these rows, so that equal items can be told apart.</summary>
    private readonly List<ListViewItem> rows = [];
    private ListViewItem? chosen;
    private ColumnLayout column = null!;
    private ScrollView scroller = null!;
    private Label emptyNote = null!;
    private OldButton add = null!;
    private OldButton edit = null!;
    private OldButton up = null!;
    private OldButton down = null!;
    private OldButton delete = null!;
    private object? typed;

    public ListEditor() => items = new UiBinding<IEnumerable<object?>>(() => [.. rows.Select(row => row.Value)], SetItems) { Owner = this };

    /// <summary>Raised before the items are removed.</summary>
    public event Action<IEnumerable<object?>>? OnDeleting;

    /// <summary>The items. The binding reports every change that the user makes.</summary>
    public IUiBinding<IEnumerable<object?>> List => items;

    /// <summary>
    /// Called when the user clicks the "Add" button. Receives a callback that adds an item, which can also be invoked later, for example
    /// after a dialog. If null, there is no such button.
    /// </summary>
    public Action<Action<object?>>? Create { get; set => SetAndRepaint(ref field, value); }

    /// <summary>Like <see cref="Create"/>, but for the "Edit" button. Receives the chosen item and a callback that replaces it.</summary>
    public Action<object?, Action<object?>>? Edit { get; set => SetAndRepaint(ref field, value); }

    public ListEditor<T> As<T>() => TypedView.Of(this, ref typed, () => new ListEditor<T>(this));

    void IView.Build()
    {
        var inset = theme.IsEditor ? Space.Tiny : Space.Small;
        this.AsColumn(theme.Gap + theme.Lip,
            Row(
                add = ToolButton(GoogleIcons.add).WhenClickedOnce(() => Create?.Invoke(AddAndChoose)).WithTooltip("Add"),
                edit = ToolButton(GoogleIcons.edit).WhenClicked(EditChosen).WithTooltip("Edit the chosen one"),
                up = ToolButton(GoogleIcons.expand_less).WhenClicked(() => MoveChosen(-1)).WithTooltip("Move it up"),
                down = ToolButton(GoogleIcons.expand_more).WhenClicked(() => MoveChosen(1)).WithTooltip("Move it down"),
                delete = ToolButton(GoogleIcons.delete).WhenClickedOnce(() => DeleteChosen().Forget()).WithTooltip("Remove it")),
            scroller = Scroll(column = Column(gap: inset / 2).Padded(inset))
                .WithBackground(theme.IsEditor ? theme.Field : theme.Ground, theme.FieldRadius)
                .Holds(emptyNote = Text("EMPTY", theme.CaptionText, theme.Disabled, TextAlign.Center).Fill()));
        scroller.GetComponent<Shape>()!.Stroked(theme.Line, theme.Stroke);
        Repaint();
    }

    private OldButton ToolButton(string icon) =>
        PushButton(icon, null, style: theme.BodyText, radius: theme.FieldRadius).SizedForIcon(0, theme.FieldHeight).Stretching();

    /// <summary>Creates one row for each value.</summary>
    private void SetItems(IEnumerable<object?>? values)
    {
        List<object?> newValues = [.. values ?? []];

        // After every change, a bound property sets the items again. Keep the rows and the selection then, and only refresh the values:
        // they are equal, but may be other instances.
        if (newValues.SequenceEqual(rows.Select(row => row.Value)))
        {
            for (var i = 0; i < rows.Count; i++) rows[i].Value = newValues[i];
            return;
        }

        foreach (var row in rows) Discard(row);
        rows.Clear();
        chosen = null;
        foreach (var value in newValues) AddRow(value);
        Repaint();
    }

    private ListViewItem AddRow(object? value)
    {
        using var hold = Waking.DeferAwake();
        using var usage = theme.MakeCurrent();
        var row = column.Add(CreateRow?.Invoke() ?? ListViewItem.WithText(Format));
        row.Value = value;
        row.OnDoubleClick += EditChosen;
        rows.Add(row);
        return row.WhenClicked(() => SetAndRepaint(ref chosen, row));
    }

    private static void Discard(ListViewItem row) => DestroyLater(row.Hidden().SceneObject);

    private void AddAndChoose(object? value)
    {
        if (!IsAlive) return;
        chosen = AddRow(value);
        ShowAndReportChange();
    }

    private void EditChosen()
    {
        if (chosen is not { } row) return;
        Edit?.Invoke(row.Value, value =>
        {
            if (!IsAlive || !rows.Contains(row)) return;
            row.Value = value;
            ShowAndReportChange();
        });
    }

    private void MoveChosen(int by)
    {
        var from = rows.IndexOf(chosen!);
        var to = from + by;
        chosen!.Transform.SiblingIndex = rows[to].Transform.SiblingIndex;
        (rows[from], rows[to]) = (rows[to], rows[from]);
        ShowAndReportChange();
    }

    /// <summary>Deletes the chosen row, unless <see cref="MayDelete"/> forbids it.</summary>
    private async Task DeleteChosen()
    {
        var row = chosen!;
        if (MayDelete is not null)
        {
            var isAllowed = await MayDelete(row.Value);
            if (!isAllowed || !IsAlive) return;
        }

        OnDeleting?.Invoke([row.Value]);
        chosen = null;

        // The row may be gone already, if other items were set while MayDelete was running or in the OnDeleting event.
        if (rows.Remove(row)) Discard(row);
        ShowAndReportChange();
    }

    /// <summary>Updates the list after a change by the user, scrolls to the chosen row, and raises the event of the binding.</summary>
    private void ShowAndReportChange()
    {
        Repaint();
        if (chosen is not null) scroller.Reveal(chosen.Rect(), Space.Tiny);
        items.ReportChoice(items.Value);
    }

    private void SetAndRepaint<T>(ref T field, T value)
    {
        field = value;
        Repaint();
    }

    /// <summary>Highlights the chosen row, enables the buttons that can be used, and adapts the height to the number of rows.</summary>
    private void Repaint()
    {
        foreach (var row in rows) row.IsChosen = ReferenceEquals(row, chosen);
        var chosenIndex = chosen is null ? -1 : rows.IndexOf(chosen);
        add.SceneObject.Active = Create is not null;
        edit.SceneObject.Active = Edit is not null;
        edit.Interactable = chosenIndex >= 0;
        delete.Interactable = chosenIndex >= 0;
        up.Interactable = chosenIndex > 0;
        down.Interactable = chosenIndex >= 0 && chosenIndex < rows.Count - 1;
        emptyNote.SceneObject.Active = rows.Count == 0;

        var rowHeight = rows.FirstOrDefault()?.GetComponent<LayoutElement>()?.PreferredHeight ?? theme.RowHeight;
        var rowDistance = rowHeight + column.Spacing;
        var rowsSeen = Math.Clamp(rows.Count, MinRowsSeen, MaxRowsSeen);
        var verticalPadding = column.Padding.Sum(axis: 1);
        scroller.Sized(height: rowsSeen * rowDistance - column.Spacing + verticalPadding);
    }
}
