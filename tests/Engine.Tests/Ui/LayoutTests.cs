using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Xunit;

namespace Rollendra.Engine.Tests.Ui;

public sealed class LayoutTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly RectTransform top;

    public LayoutTests()
    {
        top = New(Canvas.Create("Canvas").Transform);
        top.Pin(Vector2.Zero, Vector2.Zero, new Vector2(400, 200));
    }

    public void Dispose() => host.Dispose();

    private static RectTransform New(Transform? parent = null) => (RectTransform)SceneObject.WithRect("Rect", parent).Transform;

    private RectTransform Element(float width, float flexible = -1, RectTransform? parent = null)
    {
        var rect = New(parent ?? top);
        var element = rect.SceneObject.AddComponent<LayoutElement>();
        element.PreferredWidth = width;
        element.PreferredHeight = 50;
        element.FlexibleWidth = flexible;
        return rect;
    }

    /// <summary>Left, top, width and height within the parent.</summary>
    private static (float, float, float, float) PlaceOf(RectTransform rect)
    {
        var parent = ((RectTransform)rect.Parent!).Rect;
        var left = rect.LocalPosition.x + rect.Rect.XMin - parent.XMin;
        var top = parent.YMax - rect.LocalPosition.y - rect.Rect.YMax;
        return (left, top, rect.Size.x, rect.Size.y);
    }

    [Fact]
    public void Row_shares_out_what_is_left()
    {
        var row = top.SceneObject.AddComponent<RowLayout>();
        row.Padding = new Padding(10, 20, 30, 40);
        row.Spacing = 5;
        var fixedOne = Element(100);
        var hidden = Element(100);
        hidden.SceneObject.Active = false;
        var flexible = Element(50, 1);
        host.Step();
        Assert.Equal((10, 20, 100, 50), PlaceOf(fixedOne));
        Assert.Equal((115, 20, 255, 50), PlaceOf(flexible));

        // The layout follows elements that appear, disappear or change their preferred size.
        hidden.SceneObject.Active = true;
        fixedOne.GetComponent<LayoutElement>()!.PreferredWidth = 60;
        host.Step();
        Assert.Equal((75, 20, 100, 50), PlaceOf(hidden));
        Assert.Equal((180, 20, 190, 50), PlaceOf(flexible));

        EngineObject.DestroyNow(hidden.SceneObject);
        host.Step();
        Assert.Equal((75, 20, 295, 50), PlaceOf(flexible));
    }

    [Fact]
    public void Where_room_is_short_only_the_longest_give_way()
    {
        var row = top.SceneObject.AddComponent<RowLayout>();
        row.Spacing = 10;
        row.ShortenLongest = true;
        RectTransform[] elements = [Element(60), Element(900), Element(100), Element(300)];
        host.Step();
        Assert.Equal([60, 105, 100, 105], elements.Select(element => element.Size.x));

        top.SizeDelta = new Vector2(600, 200);
        host.Step();
        Assert.Equal([60, 205, 100, 205], elements.Select(element => element.Size.x));
    }

    [Fact]
    public void Column_fits_its_content_through_nested_layouts()
    {
        var column = top.SceneObject.AddComponent<ColumnLayout>();
        column.Spacing = 10;
        column.ExpandWidth = true;
        var fitter = top.SceneObject.AddComponent<SizeFitter>();
        fitter.Height = SizeFit.Preferred;
        Element(100);
        var inner = New(top);
        inner.SceneObject.AddComponent<ColumnLayout>().Padding = new Padding(4);
        var deep = Element(100, parent: inner);
        host.Step();
        Assert.Equal(118, top.Size.y);
        Assert.Equal((0, 60, 400, 58), PlaceOf(inner));

        deep.GetComponent<LayoutElement>()!.PreferredHeight = 70;
        host.Step();
        Assert.Equal(138, top.Size.y);
    }

    [Fact]
    public void Grid_breaks_rows_and_centers_them()
    {
        var grid = top.SceneObject.AddComponent<GridLayout>();
        grid.CellSize = new Vector2(100, 40);
        grid.Spacing = new Vector2(20, 10);
        grid.ChildAlign = new Vector2(0.5f, 1);
        var cells = Enumerable.Range(0, 4).Select(_ => New(top)).ToList();
        host.Step();
        Assert.Equal((30, 0, 100, 40), PlaceOf(cells[0]));
        Assert.Equal((30, 50, 100, 40), PlaceOf(cells[3]));
        grid.Columns = 2;
        host.Step();
        Assert.Equal((210, 50, 100, 40), PlaceOf(cells[3]));
    }
}
