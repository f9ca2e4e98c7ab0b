/*
 * Checks which object a click in the editor's view selects, which messages the listeners get, and
 * how the camera focuses, pans, zooms and orbits. ScreenPoint turns places in the world into
 * pixels through the tools' own camera, and Click presses and releases the simulated mouse there.
 * Objects need a Listener to be selectable, and selecting one brings up a gizmo that can cover
 * other things, so some tests clear the selection between clicks. New objects can be clicked right
 * away, since Drag steps the host before it releases the button, but a camera area taken from the
 * layout needs frames of its own first.
 */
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
    /// <summary>
    /// Far enough from the origin that unit cubes at both places can be clicked separately.
    /// </summary>
    private static readonly Vector3 besideCenter = new(-6, 0, -3);

    [Fact]
    public void Listeners_can_change_the_selection_and_destroyed_ones_are_not_called()
    {
        var log = new List<string>();
        SceneObject[] cubes = [AddCube("A"), AddCube("B", besideCenter)];
        foreach (var cube in cubes)
        {
            // Each listener selects its cube again when selected and clears the selection when
            // deselected, both of which already hold at that moment. The log records the selection
            // as the listener sees it: while A is being deselected it is already empty, even if B
            // is about to follow.
            cube.GetComponent<Listener>()!.Heard = message =>
            {
                log.Add($"{message} ({Tools.Selected?.Name})");

                // This must not repeat the message.
                Tools.Select(message.EndsWith(" selected") ? cube : null);
            };
        }

        Click(Vector3.Zero);
        Click(besideCenter);
        // B is selected at this point. Its deselection must not be logged, and the selection must
        // be empty at once, before the next frame.
        EngineObject.DestroyNow(cubes[1]);
        Assert.Null(Tools.Selected);
        Click(Vector3.Zero);
        var emptyPoint = besideCenter + Vector3.Up * 7;
        Click(emptyPoint);

        string[] byFirstTwoClicks = ["A selected (A)", "A deselected ()", "B selected (B)"];
        string[] afterDestruction = ["A selected (A)", "A deselected ()"];
        Assert.Equal([.. byFirstTwoClicks, .. afterDestruction], log);
    }

    [Fact]
    public void A_click_selects_the_nearest_object_as_a_whole_by_its_drawn_shape()
    {
        var whole = AddCube("Whole");
        // The part can't be selected itself, so a click on it goes to its parent. The parent is at
        // the origin, so this local position is also the place in the world.
        AddCube("Part", besideCenter, whole.Transform, selectable: false);
        // Lies on the same ray, 4 units further along, so the click could hit either.
        AddCube("Behind", besideCenter + Tools.Camera.Ray(ScreenPoint(besideCenter)).direction * 4);
        var ball = AddCube("Ball", besideCenter + Vector3.Up * 4);
        ball.GetComponent<MeshFilter>()!.SharedMesh = MeshShapes.Sphere;

        Click(besideCenter);
        Assert.Same(whole, Tools.Selected);

        // In the ball's bounding box, but outside the ball.
        Click(ball.Transform.Position + new Vector3(0.49f, 0.49f, 0.49f));
        // That corner is 0.49 * √3, about 0.85, from the centre. Hitting nothing also drops the
        // earlier selection.
        Assert.Null(Tools.Selected);
        Click(ball.Transform.Position);
        Assert.Same(ball, Tools.Selected);
    }

    [Fact]
    public void A_second_click_selects_what_is_behind_glass_and_dots_take_precedence()
    {
        var inner = AddCube("Inner", besideCenter);
        var glass = AddCube("Glass");
        // Reaches from -8 to 8 in x and z, so Inner is inside it and the ray meets the glass
        // first.
        glass.Transform.LocalScale = new Vector3(16, 3, 16);
        glass.GetComponent<Renderer>()!.SharedMaterial = new Material(Material.ParticlesUnlit);
        Click(besideCenter);
        Assert.Same(glass, Tools.Selected);
        // The same point again: as the glass is already selected, the click goes on to what lies
        // behind it.
        Click(besideCenter);
        Assert.Same(inner, Tools.Selected);

        // With nothing selected, the next click counts as a first one, which would take the glass.
        // The dot sits at Inner's centre, inside both, and must still win.
        Tools.Clear();
        var dot = new SceneObject("Dot", inner.Transform);
        dot.AddComponent<OverlayPoint>();
        dot.AddComponent<Listener>();
        Click(besideCenter);
        Assert.Same(dot, Tools.Selected);
    }

    [Fact]
    public void Texts_and_lines_can_be_clicked()
    {
        var text = new SceneObject("Text").AddComponent<WorldText>();
        var line = new SceneObject("Line").AddComponent<LineRenderer>();
        line.Points = [besideCenter, besideCenter + Vector3.Up * 4];

        // Without listeners, they couldn't be selected.
        text.SceneObject.AddComponent<Listener>();
        line.SceneObject.AddComponent<Listener>();

        // The text's box is 4 by 1.
        Click(new Vector3(1.8f, 0.3f, 0));
        // The point is close to a corner of the box, which ends at 2 and 0.5. The test sets no
        // text, so it relies on the box and not on letters.
        Assert.Same(text.SceneObject, Tools.Selected);
        Click(besideCenter + Vector3.Up * 3);
        Assert.Same(line.SceneObject, Tools.Selected);
    }

    [Fact]
    public void A_route_on_the_floor_can_be_clicked_from_far_away()
    {
        AddCube("Floor", Vector3.Down / 2).Transform.LocalScale = new Vector3(20, 1, 20);
        var route = new SceneObject("Route").AddComponent<LineRenderer>();
        route.SceneObject.AddComponent<Listener>();
        // The floor's top is at 0, just 0.05 below the route, and the floor can be selected too.
        route.Width = 0.06f;

        // Leads towards the camera in many short steps.
        route.Points = [.. Enumerable.Range(-20, 41).Select(step => new Vector3(0, 0.05f, step * -0.1f))];
        // From a height of 20, looking down by 30 degrees, the view meets the floor after 40
        // units, at z = -35 + 34.6, so close to the origin.
        Tools.Camera.CurrentViewpoint = new(new Vector3(0, 20, -35), Quaternion.Euler(30, 0, 0), 40);
        // The points run from z = 2 to z = -2, and index 20 is step 0, the middle of the route.
        Click(route.Points[20]);
        Assert.Same(route.SceneObject, Tools.Selected);
    }

    [Theory]
    [InlineData(-4)]
    [InlineData(4)]
    public void A_click_beside_a_route_selects_it_unless_a_block_hides_it(int pixelsAbove)
    {
        AddCube("Floor", Vector3.Down / 2).Transform.LocalScale = new Vector3(20, 1, 20);
        var block = AddCube("Block", new Vector3(5, 0.5f, -1));
        var route = new SceneObject("Route").AddComponent<LineRenderer>();
        route.SceneObject.AddComponent<Listener>();
        route.Points = [new Vector3(-6, 0.05f, 0), new Vector3(6, 0.05f, 0)];
        Tools.Camera.CurrentViewpoint = new(new Vector3(0, 20, -35), Quaternion.Euler(30, 0, 0), 40);

        // With a single position, Drag is a click without movement. The pointer is 4 pixels off
        // the line's centre and over the floor, and the route must still be chosen.
        Drag(MouseButton.Left, ScreenPoint(Vector3.Zero) + Vector2.Up * pixelsAbove);
        Assert.Same(route.SceneObject, Tools.Selected);

        // Removes the gizmo, which would be in the way.
        Tools.Clear();
        // The block is 1 high and ends at z = -0.5, where the line of sight to the route is about
        // 0.3 above the floor, so the block covers it.
        Drag(MouseButton.Left, ScreenPoint(new Vector3(5, 0, 0)) + Vector2.Up * pixelsAbove);
        Assert.Same(block, Tools.Selected);
    }

    [Fact]
    public void The_viewport_fills_its_area_and_panels_in_front_of_it_block_clicks()
    {
        var canvas = Canvas.Create("Panels");
        var view = (RectTransform)SceneObject.WithRect("View", canvas.Transform).Transform;
        // The area keeps the window's lower left corner: 1280 - 480 = 800 and 720 - 80 = 640,
        // which puts the origin of the world at (400, 320).
        view.Stretch(right: 480, top: 80);
        Tools.Camera.Area = view;
        var cube = AddCube("Cube");

        // The camera follows the layout one frame later.
        Step();
        Step();

        // Of the window, 800 by 640 pixels are left.
        Assert.True(Vector2.Distance(new Vector2(800, 640) / 2, ScreenPoint(Vector3.Zero)) < 0.01f);
        Click(Vector3.Zero);
        Assert.Same(cube, Tools.Selected);

        // Now the view is a visible panel.
        view.SceneObject.AddComponent<Shape>();
        // Nothing stands at besideCenter, so a click that reached the scene would clear the
        // selection.
        Click(besideCenter);
        Assert.Same(cube, Tools.Selected);
    }

    [Theory]
    [InlineData(0.001f, false)]
    [InlineData(900, false)]
    [InlineData(900, true)]
    public void Focusing_shows_the_whole_object_whatever_its_size(float size, bool orthographic)
    {
        var cube = AddCube("Cube", new Vector3(100, 20, 3));
        cube.Transform.LocalScale = Vector3.One * size;
        Tools.Camera.Orthographic = orthographic;
        Tools.Select(cube);
        Tools.FocusSelection();

        // No frame passes after focusing, so the camera must already be in place, with clip planes
        // that suit an object of 0.001 as well as one of 900.
        var camera = Tools.Camera.Camera;
        for (var i = 0; i < 8; i++)
        {
            // x and y run from 0 to 1 across the view, and z is the depth. The corners come from
            // the mesh's bounds, and the transform adds the size.
            var viewportPoint = camera.WorldToViewportPoint(cube.Transform.TransformPoint(ObjectBox.Corner(MeshShapes.Cube.Bounds, i)));
            var isInDepth = viewportPoint.z > camera.NearClip && viewportPoint.z < camera.FarClip;
            Assert.True(isInDepth && new Rect(0, 0, 1, 1).Contains(viewportPoint), $"{viewportPoint}");
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Panning_and_zooming_follow_the_pointer_and_orbiting_is_no_right_click(bool orthographic)
    {
        Tools.Camera.Orthographic = orthographic;
        var rightClicks = 0;
        Tools.SecondaryClicked += _ => rightClicks++;

        // Pans, and zooms with the wheel.
        var point = AddCube("Cube", besideCenter).Transform.TransformPoint(Vector3.Up / 2);
        var target = ScreenPoint(point) + new Vector2(200, 90);
        Drag(MouseButton.Middle, ScreenPoint(point), target);
        // The pointer still rests on the target, so the point under it has to stay there while the
        // camera zooms.
        Mouse.Turn(new Vector2(0, 3));
        Step();
        Assert.True(Vector2.Distance(target, ScreenPoint(point)) < 0.5f);

        // Orbits until the camera looks straight down.
        var pivot = Tools.Camera.Pivot;
        // The second stretch goes on for another 600 pixels, and the camera must stop instead of
        // tipping over. Forward.y below -0.999 allows about 2.6 degrees from straight down.
        Drag(MouseButton.Right, target, target + new Vector2(100, -300), target + new Vector2(100, -900));
        Assert.True(Vector3.Distance(pivot, Tools.Camera.Pivot) < 0.01f && Tools.Camera.Transform.Forward.y < -0.999f);
        Assert.Equal(0, rightClicks);

        // Without movement, the same button counts as a click.
        Drag(MouseButton.Right, target);
        Assert.Equal(1, rightClicks);
    }
}
