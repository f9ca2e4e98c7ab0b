using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A list with a search box, which shows the best matches first. The caller has to close the dialog after a choice.</summary>
public sealed class FilterDialog : Popup, IView
{
    /// <summary>The number of rows that are added whenever the end of the list comes into view.</summary>
    private const int Batch = 100;

    /// <summary>The dialog scrolls to the marked value when it opens, unless there are more values than this above it.</summary>
    private const int MaxIndexToMark = 1000;

    /// <summary>Returns the text by which a value is shown and searched. If null, the value's ToString() is used.</summary>
    public Func<object?, string>? FilterFunc;

    /// <summary>Creates a row. Must be set before <see cref="List"/>.</summary>
    public Func<ListViewItem> itemPrefab = SelectFormatter.MakeRow;

    /// <summary>The maximum number of rows.</summary>
    public int limit = 100;

    private List<object?> candidates = [];

    /// <summary>The search results. The list gets rows for them in batches, while the user scrolls.</summary>
    private List<object?> results = [];
    private ColumnLayout panel = null!;
    private ListView listView = null!;
    private ScrollView listArea = null!;
    private Label resultCount = null!;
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

    /// <summary>Highlights the current value.</summary>
    public void Mark(object? candidate)
    {
        marked = candidate;
        Refresh();
    }

    /// <summary>Reduces the height of the list to that of its rows.</summary>
    public void FitHeight()
    {
        Layout.Rebuild(listView.Rect());
        Height = MathF.Min(Height, listView.Rect().Size.y);
    }

    /// <summary>Searches again, and shows the first results.</summary>
    public void Refresh()
    {
        var isSearching = Search.Value.Length > 0;
        var matches = SearchRanking.Rank(candidates, TextOf, Search.Value).ToList();
        results = [.. matches.Take(limit)];

        // Also create the rows above the marked value, so that the dialog can scroll to it. If there are too many, it doesn't scroll.
        var rowsAboveMark = isSearching ? 0 : results.IndexOf(marked);
        var extraRows = rowsAboveMark is > 0 and <= MaxIndexToMark ? rowsAboveMark : 0;
        listView.List.Value = results.Take(Batch + extraRows);

        // During a search, highlight the first result, which is the one that Enter chooses.
        IEnumerable<object?> highlighted = marked is null ? [] : [marked];
        if (isSearching) highlighted = matches.Take(1);
        listView.Values.Value = highlighted;
        resultCount.Text = DescribeCount(matches.Count);
        listArea.NormalizedPosition = Corner.TopLeft;
    }

    private string DescribeCount(int found)
    {
        if (found == 0) return "NOTHING FOUND";
        return found > limit ? $"{limit} OF {found}" : "";
    }

    void IView.Build()
    {
        var theme = UiTheme.Current;
        var inset = theme.IsEditor ? Space.Tiny : Space.Small;
        var side = theme.FieldHeight;
        var close = PushButton(GoogleIcons.close, null, style: theme.FieldText, radius: theme.FieldRadius)
            .SizedForIcon(side, side).WhenClicked(Dismiss);
        close.Depth = 0;
        Cover(UiLayer.Popup, Style.Ink0.WithAlpha(theme.IsEditor ? 0.4f : 0.72f),
            panel = Box(theme.Ground, theme.FieldRadius + 2 * inset).Stroked(theme.Line, theme.Stroke).AsColumn(gap: 0,
                    Row(Search = View<SearchBox>(), close).Padded(inset),
                    listArea = Scroll(
                        listView = ListView.AddTo(Column(gap: 0).Padded(new Padding(inset, inset * 0.75f)), () => itemPrefab())),
                    resultCount = Text("", theme.CaptionText, theme.MutedText, TextAlign.Center))
                .Padded(inset).At(Corner.Center, 0, 0, 0, 0).FittingContent());
        Width = theme.IsEditor ? 600 : 800;
        Height = 600;
        Search.OnValueChanged += _ => Refresh();
        Search.Input.Field.LeavesOnEnter = false;
        Search.OnSubmitted += SelectFirst;
        listView.OnItemClicked += value => OnSelected?.Invoke(value);
        OnBackgroundClicked += Closing(() => OnClosed?.Invoke());
    }

    protected override void Start()
    {
        Search.Input.Field.Select();
        if (listView.Rows.FirstOrDefault(row => row.IsChosen) is { } chosen) listArea.Reveal(chosen.Rect(), margin: Height / 3);
    }

    protected override void Update()
    {
        base.Update();
        var nearsEnd = listArea.MaxOffset.y - listArea.Offset.y < Height;
        var rowCount = listView.Rows.Count;
        if (nearsEnd && rowCount < results.Count) listView.List.Value = results.Take(rowCount + Batch);

        // Escape closes the dialog at once. In other text fields, the first Escape only ends the typing.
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
        if (listView.Rows is [var first, ..]) OnSelected?.Invoke(first.Value);
    }
}
