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
    [InlineData(1920, 1080, 1, false, 1)]
    [InlineData(1920, 1080, 0, false, 0.5f)]
    [InlineData(1920, 1080, 0.5f, false, 0.75f)]
    [InlineData(1080, 1920, 1, false, 0.5625f)]
    [InlineData(1080, 1920, 1, true, 1.7777778f)]
    public void Follows_window_and_option(int width, int height, float option, bool byHeight, float scale)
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
    public void Follows_the_view_of_its_camera_and_rests_when_it_is_off()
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
        scaler.CanvasScale = 0.75f;
        Assert.Equal(0.375f, canvas.ScaleFactor);
        scaler.Enabled = false;
        Assert.Equal(0.75f, canvas.ScaleFactor);
    }

    [Fact]
    public void Grid_divides_its_rectangle()
    {
        var grid = canvas.Add(Area());
        grid.SizeDelta = new Vector2(300, 200);
        var fitter = grid.SceneObject.AddComponent<GridToFit>();
        fitter.Dimensions = new Vector2(3, 2);
        var cells = Enumerable.Range(0, 5).Select(_ => grid.Add(Area())).ToList();
        Assert.Equal([new(50, -50), new(150, -50), new(250, -50), new(50, -150), new(150, -150)],
            cells.Select(cell => cell.AnchoredPosition));

        fitter.Spacing = new Vector2(10, 10);
        grid.SizeDelta = new Vector2(320, 210);
        Assert.Equal((new Vector2(100, 100), new Vector2(55, -55)), (cells[0].Size, cells[0].AnchoredPosition));
        fitter.Dimensions = Vector2.Zero;
    }

    [Fact]
    public void Lists_and_cards_leave_room()
    {
        Screen.Resize(1920, 1080);
        var content = Column();
        var view = canvas.Add(Scroll(content));
        var follower = canvas.Add(Area()).SceneObject.AddComponent<SyncStuffIt>();
        follower.ScrollRect = view;
        var row = content.Add(Area()).Sized(height: 300);
        host.Step(0.1f);
        Assert.Equal(300, follower.GetComponent<LayoutElement>()!.PreferredHeight);
        row.Sized(height: 900);
        host.Step(0.1f);
        Assert.Equal(580, follower.GetComponent<LayoutElement>()!.PreferredHeight);

        var card = canvas.Add(Area()).SceneObject.AddComponent<CardFitter>();
        card.rectTransform = card.Rect();
        card.layoutElement = card.SceneObject.AddComponent<LayoutElement>();
        card.rectTransform.SizeDelta = new Vector2(100, 799);
        host.Step();
        Assert.Equal((-1, 1), (card.layoutElement.PreferredHeight, card.layoutElement.FlexibleHeight));
        card.rectTransform.SizeDelta = new Vector2(100, 800);
        host.Step();
        Assert.Equal((800, -1), (card.layoutElement.PreferredHeight, card.layoutElement.FlexibleHeight));
    }
}
