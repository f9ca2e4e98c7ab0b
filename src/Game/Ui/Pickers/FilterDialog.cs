using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A search box over a list with the best matches first. Choosing a value doesn't close the dialog; the caller has to.</summary>
public sealed class FilterDialog : Popup, IView
{
    /// <summary>The number of rows that are added whenever the end of the list comes into view.</summary>
    private const int Batch = 100;

    /// <summary>The dialog scrolls to the marked value when it opens, unless there are more values than this above it.</summary>
    private const int MaxIndexToMark = 1000;

    /// <summary>Returns the text by which a value is shown and searched. If null, the value's ToString() is used.</summary>
    public Func<object?, string>? FilterFunc;

    /// <summary>Makes a row; set it before <see cref="List"/>.</summary>
    public Func<ListViewItem> itemPrefab = SelectFormatter.MakeRow;

    /// <summary>The most rows that are shown.</summary>
    public int limit = 100;

    private List<object?> candidates = [];
    private List<object?> listed = [];
    private ColumnLayout panel = null!;
    private ListView rows = null!;
    private ScrollView listArea = null!;
    private Label tally = null!;
    private object? marked;
    private object? typed;

    public FilterDialog() => List = new UiBinding<IEnumerable<object?>>(() => candidates, SetCandidates) { Owner = this };

    public event Action<object?>? OnSelected;

    /// <summary>Raised when the dialog is closed without a choice.</summary>
    public event Action? OnClosed;

    public IUiBinding<IEnumerable<object?>> List { get; }

    public SearchBox Search { get; private set; } = null!;

    public float Width
    {
        get => panel.GetComponent<LayoutElement>()!.PreferredWidth;
        set => panel.Sized(width: value);
    }

    /// <summary>The height of the list.</summary>
    public float Height
    {
        get => listArea.GetComponent<LayoutElement>()!.PreferredHeight;
        set => listArea.Sized(height: value);
    }

    public FilterDialog<T> As<T>() => TypedView.Of(this, ref typed, () => new FilterDialog<T>(this));

    public string TextOf(object? item) => FilterFunc?.Invoke(item) ?? $"{item}";

    /// <summary>Marks the value that is chosen at present.</summary>
    public void Mark(object? candidate)
    {
        marked = candidate;
        Refresh();
    }

    /// <summary>Makes the list no higher than its rows need.</summary>
    public void FitHeight()
    {
        Layout.Rebuild(rows.Rect());
        Height = MathF.Min(Height, rows.Rect().Size.y);
    }

    /// <summary>Searches again and shows the first part of what was found.</summary>
    public void Refresh()
    {
        var isSearching = Search.Value.Length > 0;
        var found = SearchRanking.Rank(candidates, TextOf, Search.Value).ToList();
        listed = [.. found.Take(limit)];

        // The first rows reach down to the marked value, so that the dialog can scroll to it.
        var rowsAboveMark = isSearching ? 0 : listed.IndexOf(marked);
        var extraRows = rowsAboveMark is > 0 and <= MaxIndexToMark ? rowsAboveMark : 0;
        rows.List.Value = listed.Take(Batch + extraRows);

        // During a search, the mark shows which value Enter would choose.
        if (isSearching) rows.Values.Value = found.Take(1);
        else rows.Values.Value = marked is null ? [] : [marked];
        tally.Text = found.Count == 0 ? "NOTHING FOUND" : found.Count > limit ? $"{limit} OF {found.Count}" : "";
        listArea.NormalizedPosition = Corner.TopLeft;
    }

    void IView.Build()
    {
        var theme = UiTheme.Current;
        var inset = theme.IsWork ? Space.Tiny : Space.Small;
        var side = theme.FieldHeight;
        var close = PushButton(GoogleIcons.close, null, style: theme.FieldText, radius: theme.FieldRadius)
            .SizedForIcon(side, side).WhenClicked(Dismiss);
        close.Depth = 0;
        Cover(UiLayer.Popup, Style.Ink0.WithAlpha(theme.IsWork ? 0.4f : 0.72f),
            panel = Box(theme.Ground, theme.FieldRadius + 2 * inset).Stroked(theme.Line, theme.Stroke).AsColumn(gap: 0,
                    Row(Search = View<SearchBox>(), close).Padded(inset),
                    listArea = Scroll(rows = ListView.On(Column(gap: 0).Padded(new Padding(inset, inset * 0.75f)), () => itemPrefab())),
                    tally = Text("", theme.CaptionText, theme.Text2, TextAlign.Center))
                .Padded(inset).At(Corner.Center, 0, 0, 0, 0).FittingContent());
        Width = theme.IsWork ? 600 : 800;
        Height = 600;
        Search.OnValueChanged += _ => Refresh();
        Search.Input.Field.LeavesOnEnter = false;
        Search.OnSubmitted += SelectFirst;
        rows.OnItemClicked += value => OnSelected?.Invoke(value);
        OnBackgroundClicked += Closing(() => OnClosed?.Invoke());
    }

    protected override void Start()
    {
        Search.Input.Field.Select();
        if (rows.Rows.FirstOrDefault(row => row.IsChosen) is { } chosen) listArea.Reveal(chosen.Rect(), margin: Height / 3);
    }

    protected override void Update()
    {
        base.Update();
        var nearsEnd = listArea.Hidden.y - listArea.Offset.y < Height;
        if (nearsEnd && rows.Rows.Count < listed.Count) rows.List.Value = listed.Take(rows.Rows.Count + Batch);

        // Here, the first Escape closes the dialog. In any other text field, it only ends the typing.
        if (!IsOpen || !FocusScope.Reaches(SceneObject)) return;
        if (Keyboard.Events.Any(static key => key is { Key: KeyCode.Escape, Down: true })) Dismiss();
    }

    private void SetCandidates(IEnumerable<object?>? values)
    {
        candidates = [.. values ?? []];
        Refresh();
    }

    private void SelectFirst()
    {
        if (rows.Rows is [var first, ..]) OnSelected?.Invoke(first.Value);
    }
}
