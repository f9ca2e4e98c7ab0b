using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Shows the cards of a page in a row or a grid. Adapts their size to the page, and scrolls if they don't fit.</summary>
public sealed class CardShelf : Component
{
    private const int GridColumns = 4;
    private const float GridGap = 36;
    private const float MaxWidthInGrid = 600;
    private const float MaxHeightInRow = 800;
    private const float FooterGap = 44;

    /// <summary>Height of a card in a grid, as a fraction of its width.</summary>
    private const float GridProportion = 0.78f;

    /// <summary>Width of a card in a row, as a fraction of its height.</summary>
    private const float RowProportion = 0.6f;
    private const float MinProportionInRow = 0.5f;
    private const float MaxProportionInRow = 0.7f;

    /// <summary>Space above and below the cards, for their focus rings and for the unlock animation, which enlarges a card.</summary>
    private const float Rim = Space.Wide;

    private ScrollView view = null!;
    private GridLayout grid = null!;
    private Component? footer;

    /// <summary>The parent of the cards.</summary>
    public Transform Cards => grid.Transform;

    /// <summary>Creates a shelf with tall cards in a single row.</summary>
    public static CardShelf Row()
    {
        var shelf = Create(footer: null);
        shelf.view.Horizontal = true;
        shelf.view.Vertical = false;

        // The content begins in the upper left corner. Its size follows from the cards.
        shelf.view.Content!.At(Corner.TopLeft, x: 0, y: 0, width: 0, height: 0).FittingContent();

        // Makes one notch of the mouse wheel scroll by about half a card.
        shelf.view.Sensitivity *= 3;

        const int unlimitedColumns = short.MaxValue;
        shelf.grid.Columns = unlimitedColumns;
        return shelf;
    }

    /// <summary>Creates a shelf with wide cards in four columns.</summary>
    /// <param name="footer">An element below the cards.</param>
    public static CardShelf Grid(Component? footer = null) => Create(footer).With(shelf => shelf.grid.Columns = GridColumns);

    private static CardShelf Create(Component? footer)
    {
        using var hold = Waking.DeferAwake();
        var grid = Element<GridLayout>("Cards");
        var content = Column(gap: FooterGap, grid, footer).Aligned(Corner.Center).Padded(new Padding(Space.Page, Rim));

        // The padding of the content adds the rim again, so the cards still begin below the navigation bar.
        var view = Scroll(content).Fill(top: GameNavigation.Top - Rim);
        var shelf = view.SceneObject.AddComponent<CardShelf>();
        shelf.view = view;
        shelf.grid = grid;
        shelf.footer = footer;
        return shelf;
    }

    public void Clear() => Cards.DestroyChildren();

    public void ScrollToStart() => view.Offset = Vector2.Zero;

    protected override void OnEnable() => Fit();

    protected override void OnRectChanged() => Fit();

    /// <summary>Adapts the size of the cards to the size of the shelf.</summary>
    private void Fit()
    {
        var room = this.Rect().Size;

        // The scrolled content is never smaller than the shelf, so that cards that don't fill the shelf are centred in it.
        var content = view.Content!.GetComponent<LayoutElement>()!;
        content.MinWidth = room.x;
        content.MinHeight = room.y;

        room -= new Vector2(2 * Space.Page, 2 * Rim);
        if (view.Horizontal) FitRow(room);
        else FitGrid(room);
    }

    private void FitRow(Vector2 room)
    {
        var height = MathF.Min(MaxHeightInRow, room.y - 2 * Rim);

        // If four cards nearly fit side by side, adapt their width so that they do.
        var widthForFourCards = (room.x - 3 * Space.Large) / 4;
        var minWidth = MinProportionInRow * height;
        var maxWidth = MaxProportionInRow * height;
        var usualWidth = RowProportion * height;
        var width = widthForFourCards > minWidth ? MathF.Min(widthForFourCards, maxWidth) : usualWidth;
        grid.CellSize = new Vector2(MathF.Floor(width), height);
        grid.Spacing = new Vector2(Space.Large, 0);
    }

    /// <summary>Chooses the size of the cards so that two rows and the footer fit without scrolling.</summary>
    private void FitGrid(Vector2 room)
    {
        var width = MathF.Min(MaxWidthInGrid, (room.x - (GridColumns - 1) * GridGap) / GridColumns);
        var footerHeight = footer is null ? 0 : FooterGap + UiTheme.Play.ButtonHeight;
        var height = MathF.Min(GridProportion * width, (room.y - footerHeight - GridGap) / 2);
        grid.CellSize = new Vector2(MathF.Floor(width), MathF.Floor(height));
        grid.Spacing = new Vector2(GridGap, GridGap);
    }
}
