using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Dialogs;

public sealed class CanvasScaleTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly Canvas canvas = Canvas.Create("Canvas");

    public void Dispose() => host.Dispose();

    [Theory]
    [InlineData(1920, 1080, 1, false, 1)] // the size that the layout is made for
    [InlineData(1920, 1080, 0, false, 0.5f)] // The option runs from 0 for half size to 1 for full size.
    [InlineData(1920, 1080, 0.5f, false, 0.75f)]
    [InlineData(1080, 1920, 1, false, 1080 / 1920f)]
    [InlineData(1080, 1920, 1, true, 1920 / 1080f)]
    public void A_canvas_scales_with_the_window_and_the_option(int width, int height, float option, bool byHeight, float scale)
    {
        var scaler = canvas.SceneObject.AddComponent<OverlayCanvasScaler>();
        scaler.scaleByHeightAlways = byHeight;
        canvas.SceneObject.AddComponent<CanvasScaleSettings>().Value = option;
        Screen.Resize(width, height);
        host.Step();

        Assert.Equal(scale, canvas.ScaleFactor, 0.0001f);
        Assert.Equal(width / scale, ((RectTransform)canvas.Transform).Size.x, 0.1f);
    }

    [Fact]
    public void A_canvas_scales_with_its_cameras_viewport_until_the_scaler_is_disabled()
    {
        var camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.Viewport = new Rect(0.5f, 0.5f, 0.5f, 0.5f);
        canvas.Mode = CanvasMode.Viewport;
        canvas.Camera = camera;
        Screen.Resize(1920, 1080);
        var scaler = canvas.SceneObject.AddComponent<OverlayCanvasScaler>();
        host.Step();
        Assert.Equal(0.5f, canvas.ScaleFactor);
        Assert.Equal(new Vector3(960, 540), ((RectTransform)canvas.Transform).WorldCorners[0]);

        const float chosenScale = 0.75f;
        scaler.CanvasScale = chosenScale;
        Assert.Equal(0.5f * chosenScale, canvas.ScaleFactor);

        // Without the scaler, the size of the viewport no longer matters.
        scaler.Enabled = false;
        Assert.Equal(chosenScale, canvas.ScaleFactor);
    }

    [Fact]
    public void A_grid_divides_its_rectangle_into_cells()
    {
        var grid = canvas.Add(Area());
        grid.SizeDelta = new Vector2(300, 200);
        var fitter = grid.SceneObject.AddComponent<GridToFit>();
        fitter.Dimensions = new Vector2(3, 2);
        var cells = Enumerable.Range(0, 5).Select(_ => grid.Add(Area())).ToList();
        Assert.Equal([new(50, -50), new(150, -50), new(250, -50), new(50, -150), new(150, -150)],
            cells.Select(cell => cell.AnchoredPosition));

        // The gaps lie between the cells, but the whole grid is shifted right and down by half a gap.
        fitter.Spacing = new Vector2(10, 10);
        grid.SizeDelta = new Vector2(320, 210);
        Assert.Equal((new Vector2(100, 100), new Vector2(55, -55)), (cells[0].Size, cells[0].AnchoredPosition));

        // Would throw if it divided by 0.
        fitter.Dimensions = Vector2.Zero;
    }

    [Fact]
    public void Scroll_views_and_cards_grow_only_up_to_a_maximum_height()
    {
        // A scroll view is as high as its content, but leaves 500 units of the screen free.
        const int screenHeight = 1080;
        Screen.Resize(1920, screenHeight);
        var content = Column();
        var view = canvas.Add(Scroll(content));
        var heightOfView = canvas.Add(Area()).SceneObject.AddComponent<SyncStuffIt>();
        heightOfView.ScrollRect = view;
        var row = content.Add(Area()).Sized(height: 300);
        host.Step(0.1f);
        Assert.Equal(300, heightOfView.GetComponent<LayoutElement>()!.PreferredHeight);
        row.Sized(height: 900);
        host.Step(0.1f);
        Assert.Equal(screenHeight - 500, heightOfView.GetComponent<LayoutElement>()!.PreferredHeight);

        // A card stretches until it reaches its maximum height, which it then requests. A value of -1 means "not set".
        const int maxHeight = 800;
        var card = canvas.Add(Area()).SceneObject.AddComponent<CardFitter>();
        card.rectTransform = card.Rect();
        card.layoutElement = card.SceneObject.AddComponent<LayoutElement>();
        card.rectTransform.SizeDelta = new Vector2(100, maxHeight - 1);
        host.Step();
        Assert.Equal((-1, 1), (card.layoutElement.PreferredHeight, card.layoutElement.FlexibleHeight));
        card.rectTransform.SizeDelta = new Vector2(100, maxHeight);
        host.Step();
        Assert.Equal((maxHeight, -1), (card.layoutElement.PreferredHeight, card.layoutElement.FlexibleHeight));
    }
}
