using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The cards of the palette in rows that scroll. Those in view get their pictures, one in each frame.</summary>
public sealed class PrefabGrid : Component, IView, IUiBinding<IEnumerable<PrefabCardData>>
{
    private const float Gap = 6;
    private const float Margin = 12;

    /// <summary>Cards may shrink to this fraction of their size if one more then fits into a row.</summary>
    private const float Squeeze = 0.85f;

    private readonly List<PrefabCard> cards = [];
    private GridLayout grid = null!;
    private ScrollView scroll = null!;

    public event Action<string>? OnPrefabSelected;

    /// <summary>Never raised: the cards are only shown here.</summary>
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

    /// <summary>The width and height of a card.</summary>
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

    /// <summary>Shows one card for each block. Cards that are left over are hidden until they are needed again.</summary>
    public void Refresh()
    {
        // New cards wake when all of them are complete.
        using var hold = Waking.HoldBack();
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
        // Each card takes up its width and a gap. The last card needs none, so one gap is added to the width.
        var room = this.Rect().Size.x - Margin + Gap;
        grid.Columns = Math.Max(1, (int)(room / (CellSize * Squeeze + Gap)));
        var fittingSize = MathF.Floor(room / grid.Columns - Gap);
        grid.CellSize = Vector2.One * Math.Clamp(fittingSize, CellSize / 2, CellSize);
    }

    /// <summary>Takes the picture of one card that is in view and has none yet.</summary>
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
        var card = grid.Add(View<PrefabCard>(UiTheme.Work));
        card.OnPrefabSelected += id => OnPrefabSelected?.Invoke(id);
        return card;
    }
}
