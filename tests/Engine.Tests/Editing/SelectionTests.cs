using Rollendra.Engine.Editing;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Xunit;

namespace Rollendra.Engine.Tests.Editing;

public sealed class SelectionTests : Workbench
{
    private static readonly Vector3 besideCenter = new(-6, 0, -3);

    [Fact]
    public void ListenersMaySelectFromTheirCallbacksAndTheDeadHearNothing()
    {
        var log = new List<string>();
        SceneObject[] cubes = [Cube("A"), Cube("B", besideCenter)];
        foreach (var cube in cubes)
        {
            cube.GetComponent<Listener>()!.Heard = message =>
            {
                log.Add($"{message} ({Tools.Selected?.Name})");
                Tools.Select(message.EndsWith(" selected") ? cube : null);
            };
        }

        Click(Vector3.Zero);
        Click(besideCenter);
        EngineObject.DestroyNow(cubes[1]);
        Assert.Null(Tools.Selected);
        Click(Vector3.Zero);
        Click(Vector3.Up * 7 + besideCenter);
        Assert.Equal(["A selected (A)", "A deselected ()", "B selected (B)", "A selected (A)", "A deselected ()"], log);
    }

    [Fact]
    public void AClickSelectsTheWholeOfTheNearestThingThatIsDrawnThere()
    {
        var whole = Cube("Whole");
        Cube("Part", besideCenter, whole.Transform, selectable: false);
        Cube("Behind", besideCenter + Tools.Camera.Ray(ScreenPoint(besideCenter)).direction * 4);
        var ball = Cube("Ball", besideCenter + Vector3.Up * 4);
        ball.GetComponent<MeshFilter>()!.SharedMesh = MeshShapes.Sphere;

        Click(besideCenter);
        Assert.Same(whole, Tools.Selected);
        Click(ball.Transform.Position + new Vector3(0.49f, 0.49f, 0.49f));
        Assert.Null(Tools.Selected);
        Click(ball.Transform.Position);
        Assert.Same(ball, Tools.Selected);
    }

    [Fact]
    public void ASecondClickReachesThroughGlassAndDotsWinOverWalls()
    {
        var inner = Cube("Inner", besideCenter);
        var glass = Cube("Glass");
        glass.Transform.LocalScale = new Vector3(16, 3, 16);
        glass.GetComponent<Renderer>()!.SharedMaterial = new Material(Material.ParticlesUnlit);
        Click(besideCenter);
        Assert.Same(glass, Tools.Selected);
        Click(besideCenter);
        Assert.Same(inner, Tools.Selected);

        Tools.Clear();
        var dot = new SceneObject("Dot", inner.Transform);
        dot.AddComponent<OverlayPoint>();
        dot.AddComponent<Listener>();
        Click(besideCenter);
        Assert.Same(dot, Tools.Selected);
    }

    [Fact]
    public void TextsAndLinesCanBeClicked()
    {
        var text = new SceneObject("Text").AddComponent<WorldText>();
        var line = new SceneObject("Line").AddComponent<LineRenderer>();
        line.Points = [besideCenter, besideCenter + Vector3.Up * 4];
        text.SceneObject.AddComponent<Listener>();
        line.SceneObject.AddComponent<Listener>();
        Click(new Vector3(1.8f, 0.3f, 0));
        Assert.Same(text.SceneObject, Tools.Selected);
        Click(besideCenter + Vector3.Up * 3);
        Assert.Same(line.SceneObject, Tools.Selected);
    }

    [Fact]
    public void TheViewFillsItsPanelAndOtherPanelsTakeTheirClicks()
    {
        var canvas = Canvas.Create("Panels");
        var view = (RectTransform)SceneObject.WithRect("View", canvas.Transform).Transform;
        view.Stretch(right: 480, top: 80);
        Tools.Camera.Area = view;
        var cube = Cube("Cube");
        Step();
        Step();
        Assert.True(Vector2.Distance(new Vector2(400, 320), ScreenPoint(Vector3.Zero)) < 0.01f);
        Click(Vector3.Zero);
        Assert.Same(cube, Tools.Selected);

        view.SceneObject.AddComponent<Shape>();
        Click(besideCenter);
        Assert.Same(cube, Tools.Selected);
    }

    [Theory]
    [InlineData(0.001f, false)]
    [InlineData(900, false)]
    [InlineData(900, true)]
    public void FocusShowsAllOfAThingOfAnySize(float size, bool orthographic)
    {
        var cube = Cube("Cube", new Vector3(100, 20, 3));
        cube.Transform.LocalScale = Vector3.One * size;
        Tools.Camera.Orthographic = orthographic;
        Tools.Select(cube);
        Tools.FocusSelection();

        var camera = Tools.Camera.Camera;
        for (var i = 0; i < 8; i++)
        {
            var viewportPoint = camera.WorldToViewportPoint(cube.Transform.TransformPoint(ObjectBox.Corner(MeshShapes.Cube.Bounds, i)));
            var isInDepth = viewportPoint.z > camera.NearClip && viewportPoint.z < camera.FarClip;
            Assert.True(isInDepth && new Rect(0, 0, 1, 1).Contains(viewportPoint), $"{viewportPoint}");
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void PanAndZoomKeepWhatIsUnderThePointerAndOnlyAStillRightClickIsOne(bool orthographic)
    {
        Tools.Camera.Orthographic = orthographic;
        var clicks = 0;
        Tools.SecondaryClicked += _ => clicks++;
        var point = Cube("Cube", besideCenter).Transform.TransformPoint(Vector3.Up / 2);
        var target = ScreenPoint(point) + new Vector2(200, 90);
        Drag(MouseButton.Middle, ScreenPoint(point), target);
        Mouse.Turn(new Vector2(0, 3));
        Step();
        Assert.True(Vector2.Distance(target, ScreenPoint(point)) < 0.5f);

        var pivot = Tools.Camera.Pivot;
        Drag(MouseButton.Right, target, target + new Vector2(100, -300), target + new Vector2(100, -900));
        Assert.True(Vector3.Distance(pivot, Tools.Camera.Pivot) < 0.01f && Tools.Camera.Transform.Forward.y < -0.999f);
        Assert.Equal(0, clicks);
        Drag(MouseButton.Right, target);
        Assert.Equal(1, clicks);
    }
}
