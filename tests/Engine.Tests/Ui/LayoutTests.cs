/*
 * Checks how rows, columns and grids place and size their children, and how they react when
 * children or sizes change. AddElement adds a child with a preferred size to the shared panel, a
 * layout component is put on the panel, and PlaceOf or the size is read after a host step. The
 * step is needed because the layouts are only applied there, both at first and after each change.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Xunit;

namespace Rollendra.Engine.Tests.Ui;

/// <summary>Elements lie in a panel of 400 by 200. They are 50 high.</summary>
public sealed class LayoutTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly RectTransform panel;

    public LayoutTests()
    {
        panel = AddRect(Canvas.Create("Canvas").Transform);
        panel.Pin(Vector2.Zero, Vector2.Zero, new Vector2(400, 200));
    }

    public void Dispose() => host.Dispose();

    private static RectTransform AddRect(Transform? parent = null) => (RectTransform)SceneObject.WithRect("Rect", parent).Transform;

    /// <summary>
    /// An element whose flexible width is left at -1 keeps its preferred width in a row, while one
    /// with a positive value takes up free space.
    /// </summary>
    private RectTransform AddElement(float width, float flexible = -1, RectTransform? parent = null)
    {
        var rect = AddRect(parent ?? panel);
        var element = rect.SceneObject.AddComponent<LayoutElement>();
        element.PreferredWidth = width;
        element.PreferredHeight = 50;
        element.FlexibleWidth = flexible;
        return rect;
    }

    /// <summary>Left, top, width and height within the parent.</summary>
    private static (float, float, float, float) PlaceOf(RectTransform rect)
    {
        // Rects are relative to the position of their own element, so the child's position is
        // added to its edges before they are compared with the parent's.
        var parent = ((RectTransform)rect.Parent!).Rect;
        var left = rect.LocalPosition.x + rect.Rect.XMin - parent.XMin;
        // Heights grow upwards, but the result counts down from the parent's upper edge. With a
        // parent edge at 100, a child at 55 and its own edge 25 above that, the top is 100 - 55 -
        // 25 = 20.
        var top = parent.YMax - rect.LocalPosition.y - rect.Rect.YMax;
        return (left, top, rect.Size.x, rect.Size.y);
    }

    [Fact]
    public void A_row_gives_its_free_width_to_flexible_elements()
    {
        var row = panel.SceneObject.AddComponent<RowLayout>();
        row.Padding = new Padding(10, 20, 30, 40);
        row.Spacing = 5;
        var fixedOne = AddElement(100);
        var hidden = AddElement(100);
        // An inactive element takes neither width nor spacing, so the flexible one begins at 10 +
        // 100 + 5 = 115.
        hidden.SceneObject.Active = false;
        var flexible = AddElement(50, 1);
        host.Step();

        // The panel is 400 wide, and its right padding takes 30.
        Assert.Equal((10, 20, 100, 50), PlaceOf(fixedOne));
        Assert.Equal((115, 20, 400 - 30 - 115, 50), PlaceOf(flexible));

        // The layout follows elements that appear, disappear or change their preferred size.
        hidden.SceneObject.Active = true;
        // Now the second element begins at 10 + 60 + 5 = 75 and the flexible one at 75 + 100 + 5 =
        // 180. Once the second is destroyed, the flexible one moves up to 75.
        fixedOne.GetComponent<LayoutElement>()!.PreferredWidth = 60;
        host.Step();
        Assert.Equal((75, 20, 100, 50), PlaceOf(hidden));
        Assert.Equal((180, 20, 400 - 30 - 180, 50), PlaceOf(flexible));

        EngineObject.DestroyNow(hidden.SceneObject);
        host.Step();
        Assert.Equal((75, 20, 400 - 30 - 75, 50), PlaceOf(flexible));
    }

    [Fact]
    public void In_a_narrow_row_only_the_longest_elements_are_shortened()
    {
        var row = panel.SceneObject.AddComponent<RowLayout>();
        row.Spacing = 10;
        row.ShortenLongest = true;
        // The elements would like 1360 in total. Those shorter than the common limit keep their
        // width, and the limit is chosen so that the row is just filled: 210 / 2 = 105.
        RectTransform[] elements = [AddElement(60), AddElement(900), AddElement(100), AddElement(300)];
        host.Step();

        // The two longest share what the others and the gaps leave: 400 - 60 - 100 - 3 * 10.
        Assert.Equal([60, 105, 100, 105], elements.Select(element => element.Size.x));

        // With 600 the limit rises to (600 - 60 - 100 - 30) / 2 = 205. Both long elements would
        // still like more, so they stay equal.
        panel.SizeDelta = new Vector2(600, 200);
        host.Step();
        Assert.Equal([60, 205, 100, 205], elements.Select(element => element.Size.x));
    }

    [Fact]
    public void A_column_gets_the_height_of_its_content_with_nested_layouts()
    {
        var column = panel.SceneObject.AddComponent<ColumnLayout>();
        column.Spacing = 10;
        column.ExpandWidth = true;
        var fitter = panel.SceneObject.AddComponent<SizeFitter>();
        fitter.Height = SizeFit.Preferred;
        AddElement(100);
        var inner = AddRect(panel);
        // The padding of 4 applies to all sides, so the inner column is 50 + 4 + 4 = 58 high.
        inner.SceneObject.AddComponent<ColumnLayout>().Padding = new Padding(4);
        var nested = AddElement(100, parent: inner);
        host.Step();

        // The first element, the gap, and the second element with its padding.
        Assert.Equal(50 + 10 + 58, panel.Size.y);
        Assert.Equal((0, 60, 400, 58), PlaceOf(inner));

        // The change lies two layouts deep. The inner column must grow to 78 first, and the
        // panel's height then follows from it.
        nested.GetComponent<LayoutElement>()!.PreferredHeight = 70;
        host.Step();
        Assert.Equal(50 + 10 + 78, panel.Size.y);
    }

    [Fact]
    public void A_grid_starts_new_rows_and_centres_its_columns()
    {
        var grid = panel.SceneObject.AddComponent<GridLayout>();
        grid.CellSize = new Vector2(100, 40);
        grid.Spacing = new Vector2(20, 10);
        // Columns are centred and rows begin at the top. A fourth cell would need 460 of the 400,
        // so it starts a new row, 40 + 10 = 50 further down.
        grid.ChildAlign = new Vector2(0.5f, 1);
        var cells = Enumerable.Range(0, 4).Select(_ => AddRect(panel)).ToList();
        host.Step();

        // Three cells and two gaps are 340 wide.
        Assert.Equal((30, 0, 100, 40), PlaceOf(cells[0]));
        Assert.Equal((30, 50, 100, 40), PlaceOf(cells[3]));

        // Two cells and a gap are 220 wide and begin at 90.
        grid.Columns = 2;
        host.Step();
        Assert.Equal((210, 50, 100, 40), PlaceOf(cells[3]));
    }
}
