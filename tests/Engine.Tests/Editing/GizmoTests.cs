/*
 * Drives the editor's gizmos with a simulated mouse and checks the position, angles and scale of
 * the object they act on. The base class sets up the tools and the camera first, then the
 * constructor here adds a cube at the origin and selects it, because DragHandle works on the
 * selected object. xUnit creates a new instance for each test case, so each one gets its own
 * Tools. A typical test picks a gizmo, prepares the cube, reads a handle's position on the screen
 * and drags from there, while DragHandle turns a movement in the world into such a path.
 */
using Rollendra.Engine.Editing;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Editing;

public sealed class GizmoTests : Workbench
{
    private readonly Transform cube;

    public GizmoTests()
    {
        cube = AddCube("Cube").Transform;
        Tools.Select(cube.SceneObject);
    }

    /// <summary>
    /// Compares by straight-line distance. For Euler angles this means that numbers are compared,
    /// not orientations: 359.99 isn't near 0.
    /// </summary>
    private static void AssertNear(Vector3 expected, Vector3 actual, float within = 0.002f) =>
        Assert.True(Vector3.Distance(expected, actual) <= within, $"{actual} is not {expected}");

    [Theory]
    [InlineData("X", 3.3f, 0, 0, false)]
    [InlineData("Y", 0, -2.1f, 0, false)]
    [InlineData("Z", 0, 0, 7.7f, false)]
    [InlineData("Z", 0, 0, -4.2f, true)]
    [InlineData("XZ", -2.2f, 0, 3.1f, false)]
    [InlineData("XZ", -2.2f, 0, 3.1f, true)]
    public void A_dragged_object_stays_under_the_pointer(string handle, float x, float y, float z, bool orthographic)
    {
        Tools.Camera.Orthographic = orthographic;
        // With snapping left on, targets such as 3.3 or 7.7 could not be reached.
        Tools.Gizmo(GizmoKind.Translation).ForceSnap = false;
        DragHandle(handle, new Vector3(x, y, z));
        AssertNear(new Vector3(x, y, z), cube.Position);
    }

    [Fact]
    public void Dragging_snaps_one_coordinate_and_overrides_changes_by_listeners()
    {
        var parent = new SceneObject("Parent").Transform;
        parent.EulerAngles = new Vector3(0, 30, 0);
        parent.LocalScale = Vector3.One * 2;
        cube.SetParent(parent, keepWorld: false);
        // 0.13 is no snapped value, so it shows whether Y is left alone while X snaps.
        cube.LocalPosition = new Vector3(0.2f, 0.13f, 0);

        // The drag moves the cube twice, and the listener once in between.
        var reports = 0;
        cube.GetComponent<Listener>()!.Heard = _ =>
        {
            reports++;
            // The second move is worked out from where the drag began, not from the current
            // position, so these 50 units are gone at the end.
            if (reports == 1) cube.LocalPosition += Vector3.Right * 50;
        };

        DragHandle("X", parent.Right * 3.4f);

        // In the parent, 0.2 + 3.4 / 2 = 1.9 snaps to 2.
        Assert.Equal(new Vector3(2, 0.13f, 0), cube.LocalPosition);
        Assert.Equal(2, reports);
    }

    [Fact]
    public void Clicking_a_handle_moves_nothing_and_a_quick_drag_starts_where_it_was_pressed()
    {
        cube.LocalPosition = Vector3.Right * 0.2f;
        var handlePosition = Tools.HandlePositions()["X"];
        // One pixel each way is too short to count as a drag. The exact comparison below would
        // also reveal a snap of 0.2 to a nearby step.
        Drag(MouseButton.Left, handlePosition, handlePosition + Vector2.One);
        Assert.Equal(0.2f, Tools.Selected!.Transform.Position.x);

        // All of this happens within one frame.
        Mouse.MoveTo(handlePosition);
        // Press and release both come before the one Step. The drag has to start at the pressed
        // position: started at the release position, it would have no length and the cube would
        // stay at 0.2.
        Mouse.Press(MouseButton.Left);
        Mouse.MoveTo(handlePosition + new Vector2(200, 0));
        Mouse.Release(MouseButton.Left);
        Step();
        Assert.True(cube.Position.x > 2);
    }

    /// <summary>
    /// The starting angle counts, and the sum is snapped: 10 - 200 = -190 goes to -180, which reads
    /// as 180, and 0 - 40 goes to -45, which reads as 315.
    /// </summary>
    [Theory]
    // ring, x, y and z before, dragged degrees, x, y and z after
    [InlineData("Y", 20, 0, 0, 100, 20, 90, 0)]
    [InlineData("Y", 0, 10, 0, -200, 0, 180, 0)]
    [InlineData("X", 0, 90, 0, 50, 45, 90, 0)]
    [InlineData("Z", 10, 20, 0, -40, 10, 20, 315)]
    public void Dragging_a_ring_snaps_one_angle_to_a_multiple_of_45(
        string ring, float x, float y, float z, float degrees, float endX, float endY, float endZ)
    {
        Tools.ActiveGizmo = GizmoKind.Rotation;
        cube.EulerAngles = new Vector3(x, y, z);
        // The Y ring turns around the world's up, even when the cube is tilted. The X ring's axis
        // equals cube.Right here because z is 0 in that case.
        var axis = ring switch { "Y" => Vector3.Up, "X" => cube.Right, _ => cube.Forward };
        var ray = Tools.Camera.Ray(Tools.HandlePositions()[ring]);
        new Plane(axis, Vector3.Zero).Raycast(ray, out var distance);

        var grabbedPoint = ray.GetPoint(distance);
        // Quarter steps keep the pointer on the ring: -200 degrees pass -50, -100 and -150 instead
        // of taking the short way round. The spread below computes all the points before the cube
        // starts to turn.
        var path = Enumerable.Range(0, 5).Select(i => ScreenPoint(Quaternion.AngleAxis(degrees * i / 4, axis) * grabbedPoint));
        Drag(MouseButton.Left, [.. path]);
        AssertNear(new Vector3(endX, endY, endZ), cube.EulerAngles, 0.05f);
    }

    [Theory]
    [InlineData(-1, 1)]
    [InlineData(-1, -1)]
    public void A_block_in_a_mirrored_parent_turns_with_the_pointer(float x, float y)
    {
        Tools.ActiveGizmo = GizmoKind.Rotation;
        var parent = new SceneObject("Parent").Transform;
        parent.LocalScale = new Vector3(x, y, 1);
        cube.SetParent(parent, keepWorld: false);
        var ray = Tools.Camera.Ray(Tools.HandlePositions()["Y"]);
        new Plane(Vector3.Up, Vector3.Zero).Raycast(ray, out var distance);

        var (grabbedPoint, rotation) = (ray.GetPoint(distance), Quaternion.AngleAxis(45, Vector3.Up));
        Drag(MouseButton.Left, ScreenPoint(grabbedPoint), ScreenPoint(rotation * grabbedPoint));
        // Checks the direction in the world, as the local angle has the opposite sign: with x
        // mirrored, a turn by 45 degrees in the world needs a local y of -45. Mirroring y as well
        // doesn't change that, since the turn is around y.
        AssertNear(rotation * Vector3.Forward, cube.TransformVector(Vector3.Forward));
    }

    [Fact]
    public void A_ring_seen_from_the_side_can_be_dragged_along_its_line()
    {
        Tools.ActiveGizmo = GizmoKind.Rotation;
        // The camera now looks along the ground, so the ring is seen edge-on and a pointer ray
        // can't give a useful angle in its plane.
        Tools.Camera.TurnTo(Quaternion.Identity);
        var handlePosition = Tools.HandlePositions()["Y"];
        // Snapping makes the exact rate irrelevant: 90 pixels need to amount to an angle nearer to
        // 45 than to 0 or 90.
        Drag(MouseButton.Left, handlePosition, handlePosition - new Vector2(90, 0));
        AssertNear(new Vector3(0, 45, 0), cube.EulerAngles, 0.05f);
    }

    [Theory]
    [InlineData(GizmoKind.Scale, "X", true, 0.5f)]
    [InlineData(GizmoKind.Scale, "X", false, 0.01f)]
    [InlineData(GizmoKind.Scale, "All", true, 0.5f)]
    [InlineData(GizmoKind.VolumeScale, "X", true, 0.5f)]
    [InlineData(GizmoKind.VolumeScale, "X", false, 0.01f)]
    public void Dragging_never_makes_a_scale_zero(GizmoKind kind, string handle, bool snaps, float smallest)
    {
        Tools.ActiveGizmo = kind;
        Tools.Gizmo(kind).ForceSnap = snaps;
        var handlePosition = Tools.HandlePositions()[handle];
        // 500 pixels to the left are more than it takes to shrink the cube to nothing, so the
        // result is the lower limit: 0.5 with snapping and 0.01 without.
        Drag(MouseButton.Left, handlePosition, handlePosition - new Vector2(500, 0));
        Assert.Equal(smallest, cube.LocalScale.x, 0.0001f);
    }

    [Fact]
    public void Dragging_a_face_keeps_the_opposite_one_in_place_and_can_be_undone()
    {
        Tools.ActiveGizmo = GizmoKind.VolumeScale;
        cube.EulerAngles = new Vector3(0, 20, 10);
        cube.LocalScale = new Vector3(3, 2, 2);
        // The cube's mesh reaches from -0.5 to 0.5, so this is the centre of its +X face in the
        // world.
        var oppositeFace = cube.TransformPoint(Vector3.Right / 2);

        // 3 + 1.6 snaps to 4.5.
        DragHandle("-X", cube.Right * -1.6f);
        AssertNear(new Vector3(4.5f, 2, 2), cube.LocalScale);
        // Growing from 3 to 4.5 around a fixed centre would push this face out by 0.75, so the
        // cube has to move by 0.75 towards the dragged side.
        AssertNear(oppositeFace, cube.TransformPoint(Vector3.Right / 2));

        // The drag changed both position and scale, and a single undo must restore the two
        // together.
        Tools.Undo();
        Assert.Equal((Vector3.Zero, new Vector3(3, 2, 2)), (cube.LocalPosition, cube.LocalScale));
        Tools.Redo();
        AssertNear(oppositeFace, cube.TransformPoint(Vector3.Right / 2));
        Assert.Equal(4.5f, cube.LocalScale.x);
    }

    [Fact]
    public void Focusing_a_tall_pillar_shows_the_handles_at_its_top()
    {
        Tools.ActiveGizmo = GizmoKind.VolumeScale;
        cube.LocalScale = new Vector3(4, 100, 4);
        Tools.FocusSelection();

        // Only "-Y", at the foot, is out of view.
        var window = new Rect(0, 0, 1280, 720);
        var inView = Tools.HandlePositions().Where(handle => window.Contains(handle.Value)).Select(handle => handle.Key);
        // Ordinal order puts "-" before the letters whatever the culture, which the expected list
        // relies on.
        Assert.Equal(["-X", "-Z", "X", "Y", "Z"], inView.Order(StringComparer.Ordinal));
    }

    [Fact]
    public void Focusing_a_track_looks_at_its_lane_and_not_at_the_middle_of_its_pillar()
    {
        var track = new SceneObject("Track");
        var lane = AddCube("Lane").Transform;
        lane.LocalScale = new Vector3(40, 1, 4);
        lane.Position = Vector3.Up * 50;
        var pillar = cube;
        pillar.LocalScale = new Vector3(4, 100, 4);
        lane.SetParent(track.Transform, keepWorld: true);
        pillar.SetParent(track.Transform, keepWorld: true);

        // The box around both children reaches from -50 to 50.5, so its middle, 0.25, would fail
        // as well.
        Tools.Camera.Focus(track);

        // The middle of the pillar is at 0.
        Assert.InRange(Tools.Camera.Pivot.y, 45, 51);
    }

    [Fact]
    public void Undo_skips_destroyed_objects_and_a_new_drag_clears_redo()
    {
        DragHandle("X", Vector3.Right * 2);
        var other = AddCube("Other");
        Tools.Select(other);
        DragHandle("Y", Vector3.Up * 2);
        // DestroyNow acts at once, so the newest undo entry already belongs to a destroyed object
        // when Undo runs without a frame in between.
        EngineObject.DestroyNow(other);

        Tools.Undo();
        Assert.Equal(Vector3.Zero, cube.Position);
        // Undo also has to select the cube again, since DragHandle below works on the selected
        // object.
        Assert.Same(cube.SceneObject, Tools.Selected);
        DragHandle("Y", Vector3.Up);
        // Nothing may be left to redo. The undone move would bring the cube back to x = 2.
        Tools.Redo();
        Assert.Equal(Vector3.Up, cube.Position);
    }

    [Fact]
    public void Hiding_an_axis_removes_its_handle_but_does_not_stop_its_drag()
    {
        var gizmo = Tools.Gizmo(GizmoKind.Translation);
        // First runs when the pointer is halfway, at x = 2. Axis 0 is X, so the handle disappears
        // while it is held, and the drag must still reach 4.
        cube.GetComponent<Listener>()!.Heard = _ => gizmo.SetAxisVisible(0, false);
        DragHandle("X", Vector3.Right * 4);
        Assert.Equal(Vector3.Right * 4, cube.Position);
        Assert.DoesNotContain("X", Tools.HandlePositions().Keys);
    }
}
