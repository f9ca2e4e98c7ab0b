using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>Edits pages of cells that are on or off, one page at a time. Each page is an array by column and row.</summary>
public sealed class BoolGridField : Component, IView, IUiBinding<List<bool[,]>>
{
    private const int MaxCellsPerSide = 64;
    private const float CellGap = 5;
    private const float MaxCellHeight = 40;
    private const float MinCellHeight = 12;
    private const float DefaultHeight = 400;

    private List<bool[,]> grids = [new bool[1, 1]];
    private int index;
    private GridToFit gridToFit = null!;
    private Vector2Field dimensField = null!;
    private Label countLabel = null!;
    private OldButton previous = null!;
    private OldButton next = null!;
    private OldButton delete = null!;

    public event Action<List<bool[,]>>? OnValueChanged;

    public List<bool[,]> Value
    {
        get => grids;
        set
        {
            if (value.IsNullOrEmpty()) throw new ArgumentException("There must be at least one page.");
            if (ReferenceEquals(value, grids)) return;

            grids = value;
            ShowPage(index);
        }
    }

    private bool[,] Page => grids[index];

    private Vector2 PageSize => new(Page.GetLength(0), Page.GetLength(1));

    void IView.Build()
    {
        this.AsColumn(gap: Space.Tiny,
            Row(
                dimensField = View<Vector2Field>().Stretching(),
                countLabel = Text("", UiTheme.Current.CaptionText, align: TextAlign.Center).Sized(width: 72)),
            Row(
                previous = Key(GoogleIcons.keyboard_arrow_left).WhenClicked(() => ShowPage(index - 1)).WithTooltip("Previous page"),
                next = Key(GoogleIcons.keyboard_arrow_right).WhenClicked(() => ShowPage(index + 1)).WithTooltip("Next page"),
                Key(GoogleIcons.add).WhenClickedOnce(DuplicatePage).WithTooltip("Copy this page"),
                delete = Key(GoogleIcons.remove).WhenClickedOnce(DeletePage).WithTooltip("Delete this page"))
                .Padded(new Padding(0, 0, 0, UiTheme.Current.Lip)),
            Area(gridToFit = Element<GridToFit>("Cells").Fill()));
        gridToFit.Spacing = Vector2.One * CellGap;

        // The grid places its first cell half a gap inside its corner. This makes up for it.
        gridToFit.Rect().AnchoredPosition = new Vector2(-CellGap, CellGap) / 2;

        // Resizes only after the typing: someone who changes 8 to 12 types a 1 first, which would delete all cells beyond it.
        foreach (var box in dimensField.Boxes)
        {
            box.Field.EditEnded += _ => Resize();
            box.Field.Submitted += _ => Resize();
        }
    }

    private static OldButton Key(string icon) => PushButton(icon, null).SizedForIcon(0, UiTheme.Current.FieldHeight).Stretching();

    private void DuplicatePage() => ChangePages([.. grids.InsertAtIndex((bool[,])Page.Clone(), index)], index + 1);

    private void DeletePage() => ChangePages([.. grids.RemoveAtIndex(index)], index - 1);

    /// <summary>Gives all pages the size that the author has typed, if it is allowed.</summary>
    private void Resize()
    {
        var width = (int)dimensField.Value.x;
        var height = (int)dimensField.Value.y;
        var isAllowed = width is >= 1 and <= MaxCellsPerSide && height is >= 1 and <= MaxCellsPerSide;
        if (isAllowed && new Vector2(width, height) != PageSize)
            ChangePages(grids.ConvertAll(page => Resized(page, width, height)), index);
        else
            dimensField.Value = PageSize;
    }

    private static bool[,] Resized(bool[,] page, int width, int height)
    {
        var resized = new bool[width, height];
        for (var x = 0; x < width; x++)
            for (var y = 0; y < height; y++)
                resized[x, y] = page.IsInBounds(x, y) && page[x, y];
        return resized;
    }

    private void ChangePages(List<bool[,]> pages, int shown)
    {
        grids = pages;
        ShowPage(shown);
        OnValueChanged?.Invoke(grids);
    }

    private void ShowPage(int wanted)
    {
        index = Math.Clamp(wanted, 0, grids.Count - 1);
        dimensField.Value = PageSize;
        countLabel.Text = $"{index + 1}/{grids.Count}";

        // The first page can't be deleted, so that at least one page is left.
        delete.Interactable = index > 0;
        previous.Interactable = index > 0;
        next.Interactable = index < grids.Count - 1;

        // Disabled, because each new cell would otherwise arrange all the others again.
        gridToFit.Enabled = false;
        gridToFit.Transform.DestroyChildren();
        var columns = Math.Min(Page.GetLength(0), MaxCellsPerSide);
        var rows = Math.Min(Page.GetLength(1), MaxCellsPerSide);
        for (var y = 0; y < rows; y++)
            for (var x = 0; x < columns; x++)
                AddCell(x, y);
        gridToFit.Dimensions = new Vector2(columns, rows);

        // A stored page may have no rows. The height of a row is then infinite before it's clamped, and the height of the grid is negative.
        var rowHeight = Math.Clamp(DefaultHeight / rows, MinCellHeight, MaxCellHeight) + CellGap;
        gridToFit.Transform.Parent!.Sized(height: MathF.Max(0, rows * rowHeight - CellGap));
        gridToFit.Enabled = true;
    }

    private void AddCell(int x, int y)
    {
        var cell = gridToFit.Add(Box(Color.White, radius: 3).Named($"Cell: {x}:{y}")).SceneObject.AddComponent<Cell>();
        cell.State = Page[x, y];
        cell.OnClicked += () =>
        {
            // Other blocks may share the same pages. Replace the page by a changed copy.
            var changedPage = (bool[,])Page.Clone();
            changedPage[x, y] = cell.State;
            grids = [.. grids];
            grids[index] = changedPage;
            OnValueChanged?.Invoke(grids);
        };
    }

    /// <summary>A cell of the grid: yellow when on.</summary>
    public sealed class Cell : Component, IPointerClickHandler
    {
        public event Action? OnClicked;

        public bool State
        {
            get;
            set
            {
                field = value;
                GetComponent<Shape>()!.Color = value ? Style.Focus : Color.White;
            }
        }

        public void OnPointerClick(PointerEvent pointer)
        {
            State = !State;
            OnClicked?.Invoke();
        }
    }
}
