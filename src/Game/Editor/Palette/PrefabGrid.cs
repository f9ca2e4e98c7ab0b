using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The scrollable grid of cards in the palette. Renders the thumbnails of visible cards, one per frame.</summary>
public sealed class PrefabGrid : Component, IView, IUiBinding<IEnumerable<PrefabCardData>>
{
    private const float Gap = 6;
    private const float Margin = 12;

    /// <summary>Cards may shrink to this fraction of their size to fit one more into each row.</summary>
    private const float MinScale = 0.85f;

    private readonly List<PrefabCard> cards = [];
    private GridLayout grid = null!;
    private ScrollView scroll = null!;

    public event Action<string>? OnPrefabSelected;

    /// <summary>Never raised, because the user can't change the cards here.</summary>
    public event Action<IEnumerable<PrefabCardData>> OnValueChanged
    {
        add { }
        remove { }
    }

    public IEnumerable<PrefabCardData> Value
    {
        get;
        set
        {
            field = [.. value];
            Refresh();
        }
    } = [];

    /// <summary>Preferred width and height of a card.</summary>
    public float CellSize
    {
        get;
        set
        {
            field = Math.Clamp(value, PrefabSettings.MinCellSize, PrefabSettings.MaxCellSize);
            OnRectChanged();
        }
    } = PrefabSettings.MinCellSize;

    public bool ShowOutline
    {
        get;
        set
        {
            field = value;
            PrefabCard.ClearCache();
            Refresh();
        }
    } = true;

    public bool ShowText
    {
        get;
        set
        {
            field = value;
            Refresh();
        }
    } = true;

    /// <summary>Updates the cards. Reuses existing cards and hides those that aren't needed.</summary>
    public void Refresh()
    {
        // Postpones Awake() of new components until all cards are built.
        using var hold = Waking.DeferAwake();
        var shown = Value.ToList();
        while (cards.Count < shown.Count) cards.Add(MakeCard());
        foreach (var (index, card) in cards.Index())
        {
            card.SceneObject.Active = index < shown.Count;
            card.ShowText = ShowText;
            card.ShowBounds = ShowOutline;
            if (index < shown.Count) card.Prefab = shown[index];
        }
    }

    public void ScrollToTop() => scroll.Offset = Vector2.Zero;

    void IView.Build()
    {
        this.Holds(scroll = Scroll(grid = Element<GridLayout>().Padded(new Padding(0, 0, Margin, Margin))).Fill());
        grid.Spacing = new Vector2(Gap, Gap);
        grid.ChildAlign = Corner.TopLeft;
    }

    protected override void OnRectChanged()
    {
        // Each card needs its width plus a gap. The last one in a row needs no gap, so add one to the available width.
        var room = this.Rect().Size.x - Margin + Gap;
        grid.Columns = Math.Max(1, (int)(room / (CellSize * MinScale + Gap)));
        var fittingSize = MathF.Floor(room / grid.Columns - Gap);
        grid.CellSize = Vector2.One * Math.Clamp(fittingSize, CellSize / 2, CellSize);
    }

    /// <summary>Renders the thumbnail of the first visible card that has none. The next card follows in the next frame.</summary>
    protected override void Update()
    {
        var view = Neighbours.PixelAreaOf(this.Rect());
        foreach (var card in cards)
        {
            if (!card.SceneObject.Active || !card.LacksPicture) continue;

            var isInView = Neighbours.PixelAreaOf(card.Rect()).Overlaps(view);
            if (!isInView) continue;

            card.FetchPicture().Forget();
            return;
        }
    }

    protected override void OnDestroy() => PrefabCard.ClearCache();

    private PrefabCard MakeCard()
    {
        var card = grid.Add(View<PrefabCard>(UiTheme.Editor));
        card.OnPrefabSelected += id => OnPrefabSelected?.Invoke(id);
        return card;
    }
}
