/*
 * Builds small scenes in code, advances them with a headless host and checks where things end up.
 * Plain helpers, such as path searches and mesh bounds, are checked right after the call, while
 * components that act over time need a `host.Step` first. xUnit creates an instance of the class
 * for each test, so each test has its own host, which is disposed afterwards. The expected
 * positions are worked out from the numbers of the setup.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Procedural;
using Xunit;

namespace Rollendra.Game.Tests.Core;

/// <summary>Uses helpers and small components that work on the objects of a scene.</summary>
public sealed class SceneExampleTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    /// <summary>
    /// Allows an error of 0.01 for rounding in rotations and roots. Vector2 arguments are converted
    /// to Vector3 on the way in.
    /// </summary>
    private static void AssertNear(Vector3 expected, Vector3 actual) => Assert.True(expected.Distance(actual) < 0.01f, $"It is {actual}.");

    /// <summary>At height 10. Sees the ground from -5 to 5.</summary>
    private static Camera CreateCameraAbove()
    {
        var camera = new SceneObject().AddComponent<Camera>();
        camera.Orthographic = true;
        // The square target makes the view as wide as it is high, whatever the size of the screen.
        camera.TargetTexture = new RenderTexture(100, 100);
        camera.Transform.SetPositionAndRotation(new Vector3(0, 10, 0), Quaternion.Euler(90, 0, 0));
        return camera;
    }

    [Fact]
    public void Objects_are_found_and_created_by_their_paths()
    {
        var a = new SceneObject("A");
        // Creates B1 as well as T. The next call finds this B1 and adds only C to it.
        var deep = a.GetOrAddChildAtPath("B1/T");
        var c = a.GetOrAddChildAtPath("B1/C");
        var nearest = a.AddChild("T");

        Assert.Equal("A.B1.C", c.GetLongName());
        // The recursive search goes depth first: it enters B1, the older child, before it reaches
        // the T directly below A.
        Assert.Same(deep, a.GetChild("T", recursive: true));
        Assert.Same(nearest, a.GetChild("T"));
        Assert.Same(a, c.GetParentAtPath("A")); // A path may skip parents.
        // The empty name between the slashes matches no child, and the flag turns the exception
        // into null.
        Assert.Null(a.GetChildAtPath("B1//T", throwIfNotFound: false));

        // A path of parents begins with the nearest one, which is B1.
        var missing = Assert.Throws<InvalidOperationException>(() => c.GetParentAtPath("A/B1"));
        Assert.Equal("parent wasn't found at path `A/B1`", missing.Message);

        // Children are visited before their parent.
        var visited = new List<string>();
        a.Transform.ChildrenTree().Select(part => part.Name).ForEach(node => visited.Add(node.Item!));
        Assert.Equal(["T", "C", "B1", "T", "A"], visited);

        // Neither parent exists, so both are created. P becomes the parent of C and Q that of P,
        // which takes C out of A.
        c.GetOrAddParentAtPath("P/Q");
        Assert.Equal("Q.P.C", c.GetLongName());
    }

    [Fact]
    public void A_piece_combines_meshes_as_submeshes_and_replaces_NaN_by_0()
    {
        var piece = new SceneObject().AddComponent<ProceduralFreeSlide>();
        Mesh[] meshes = [Triangle(float.NaN), Triangle(5)];
        Assert.Equal(2, piece.Combine(meshes).Length); // It returns both meshes.

        var whole = piece.GetComponent<MeshFilter>()!.SharedMesh!;
        // The second mesh's indices 0, 1, 2 are moved up by the 3 vertices of the first mesh.
        Assert.Equal([3, 4, 5], whole.GetTriangles(1));
        // The NaN is replaced in the given mesh too, not just in the combined one.
        Assert.All([whole, meshes[0]], mesh => Assert.Equal(new Vector3(0, 1, 2), mesh.Vertices[0]));

        static Mesh Triangle(float x) => new() { Vertices = [new(x, 1, 2), Vector3.Up, Vector3.Right], Triangles = [0, 1, 2] };
    }

    [Fact]
    public void Clearing_keeps_inactive_children_and_the_transform()
    {
        var root = new SceneObject();
        var hidden = root.AddChild("Off");
        hidden.Deactivate();
        // Below goes together with its parent On, which gives the last check a destroyed object.
        var below = root.GetOrAddChildAtPath("On/Below");
        root.AddComponent<BoxCollider>();
        // The name needn't be the exact type: a BoxCollider answers to `Collider`.
        Assert.True(root.HasComponent("Collider"));

        root.ClearChildren();
        root.ClearComponents();
        // The step gives deferred destruction time to happen before the remaining objects are
        // counted.
        host.Step(0.02f);

        Assert.Equal([hidden], root.GetChildren());
        Assert.Equal(["Transform"], root.GetComponentsNames());

        // A destroyed object counts as null.
        Assert.False(new List<SceneObject>().AddIfNotNull(below));
    }

    [Fact]
    public void Mesh_bounds_are_relative_to_the_object_and_measured_without_a_copy()
    {
        // GetCompositeMeshBounds is the same, but never null.
        var root = new SceneObject();
        Assert.Null(root.GetLocalCompositeMeshBounds());

        root.Transform.Position = new Vector3(7, 0, 0);
        var part = root.AddChild("Part").AddComponent<MeshFilter>();
        var mesh = part.SharedMesh = new Mesh { Bounds = new Bounds(Vector3.Zero, Vector3.One * 2) };
        part.Transform.SetLocalRotationY(45);

        // The cube reaches 1 to each side. Turned by 45 degrees about y, it reaches √(1² + 1²) ≈
        // 1.41 along x and z, and still 1 along y. The root's own position of 7 must not show up
        // in the result.
        var halfDiagonal = MathF.Sqrt(2);
        AssertNear(new Vector3(halfDiagonal, 1, halfDiagonal), root.GetCompositeMeshBounds().Max);
        Assert.Same(mesh, part.SharedMesh);
    }

    /// <summary>
    /// The shift is in units of the canvas, not in pixels: 30 pixels are 30 units at scale 1 and 15
    /// at scale 2. It is negative because the panel has to move left.
    /// </summary>
    [Theory]
    [InlineData(1, -30)]
    [InlineData(2, -15)]
    public void The_way_back_into_the_canvas_is_measured_and_layouts_can_be_copied(float scale, float expectedShift)
    {
        var canvas = Canvas.Create("Canvas");
        canvas.ScaleFactor = scale;
        var rect = (RectTransform)SceneObject.WithRect("Panel", canvas.Transform).Transform;
        rect.SetSize(100, 50);
        host.Step(0.02f);
        // The panel still lies inside the canvas, so it needs no shift.
        Assert.Equal(Vector2.Zero, rect.FitIntoCanvas());

        // 30 pixels beyond the right edge.
        rect.SetRightTopPosition(new Vector2((Screen.Width / 2f + 30) / scale, 0));
        AssertNear(new Vector2(expectedShift, 0), rect.FitIntoCanvas());

        var twin = (RectTransform)SceneObject.WithRect("Twin", canvas.Transform).Transform;
        // Gives the twin a layout of its own, which CopyFrom has to replace.
        twin.SetPivotAndAnchors(Vector2.One);
        Assert.Equal(rect.GetWorldRect(), twin.CopyFrom(rect).GetWorldRect());
    }

    /// <summary>
    /// The view is 10 wide and starts centred on x = 0. The area reaches from areaLeft to areaLeft
    /// + areaWidth: -17 and 20 give -17 to 3, while 1 and 8 give 1 to 9 with its centre at 5.
    /// </summary>
    [Theory]
    [InlineData(-3, 20, 0, 2, 2)] // the view begins at -5, 2 before the area
    [InlineData(-17, 20, 0, -2, -2)] // the view ends at 5, 2 beyond the area
    [InlineData(1, 8, 0, 0, 5)] // a narrower area is centred from the second frame on
    [InlineData(-3, 20, 11, 0, 0)] // too small a view: back to the last good position, at first the origin
    public void A_bounded_cameras_position_is_corrected(float areaLeft, float areaWidth, float minViewWidth, float firstX, float secondX)
    {
        var bounded = CreateCameraAbove().GetOrAddComponent<BoundedCamera>();
        bounded.Ground = new SceneObject().Transform;
        // From -50 to 50 the area is far deeper than the view, so only x can need a correction.
        bounded.Bounds = new Rect(areaLeft, -50, areaWidth, 100);
        bounded.MinimumCameraRect = new Vector2(minViewWidth, 0);

        // A minimum width of 11 is more than the view's 10. The camera then returns to the origin
        // in all coordinates, so its height drops from 10 to 0.
        var expectedHeight = minViewWidth > 0 ? 0 : 10;
        // The second frame also shows that a corrected position stays put and isn't shifted again.
        foreach (var expectedX in new[] { firstX, secondX })
        {
            host.Step();
            AssertNear(new Vector3(expectedX, expectedHeight, 0), bounded.Transform.Position);
        }
    }

    [Fact]
    public void Zooming_fills_the_view_with_the_box()
    {
        var camera = CreateCameraAbove();
        var box = new Bounds(new Vector3(3, 0, -2), new Vector3(8, 1, 4));
        camera.ZoomOrtho(box);

        // In a square view, a box of 8 by 4 fills half of the height.
        var covered = camera.WorldToScreenBounds(box);
        // The box is 8 wide, and so is the view. Its depth of 4 covers 4 / 8 of the height, which
        // leaves a quarter free on either side.
        AssertNear(new Vector2(0, 0.25f), covered.Min);
        AssertNear(new Vector2(1, 0.75f), covered.Max);
        // The box is centred at height 0, so the ground point in the middle of the view is the
        // box's centre.
        AssertNear(box.center, camera.ViewportPointToGround(covered.Center)!.Value);
    }

    [Fact]
    public void Followers_reach_their_position_beside_the_ball()
    {
        var ball = new SceneObject().Transform;
        ball.Position = new Vector3(3, 2, 0);
        var chasing = new SceneObject().AddComponent<FollowRigidbody>();
        chasing.Following = ball;
        chasing.SmoothFollow = false;
        // The follower keeps its own height of 0 although the ball is at 2.
        chasing.LockY = true;
        chasing.Offset = new Vector3(0, 0, -4);
        var circling = CreateCameraAbove().GetOrAddComponent<FollowRotate>();
        circling.Follow = ball;
        circling.Axis = Vector3.Up;
        // Fast enough to arrive within the single step of 0.1 seconds.
        circling.FollowSpeed = 50;
        circling.Offset = 4;

        host.Step(0.1f);

        AssertNear(new Vector3(3, 0, -4), chasing.Transform.Position);

        // The camera is 4 beyond the ball and looks back to the y axis.
        AssertNear(new Vector3(3 + 4, 2, 0), circling.Transform.Position);
        AssertNear(Vector3.Left, circling.Transform.Forward);
    }

    [Fact]
    public void A_curve_in_the_scene_changes_with_its_points()
    {
        // A triangle with sides of 3, 4 and 5.
        var curve = new SceneObject().AddComponent<EditorBezierCurve>();
        foreach (var position in new Vector3[] { default, new(3, 0, 0), new(3, 4, 0) }) curve.AddPointAt(position);
        // Closing adds the side from the third point back to the first, which is 5 long.
        curve.close = true;
        Assert.Equal(3 + 4 + 5, curve.length, 0.001f);
        // 0.75 of the length of 12 is 9. The first two sides take 7 of it, so 2 of the last side's
        // 5 are covered and 3/5 of the way to the origin remain: (1.8, 2.4).
        var twoBeyondLastPoint = new Vector3(3, 4, 0) * (3 / 5f);
        AssertNear(twoBeyondLastPoint, curve.GetPointAt(0.75f));
        AssertNear(curve[2].position, curve.GetPointAt(1));

        curve[2].position = new Vector3(6, 0, 0);
        // Open again, the curve has only the sides from 0 to 3 and from 3 to 6.
        curve.close = false;
        Assert.Equal(6, curve.length, 0.001f);
        // Only a point moves this time, and the length is read after a step: 3 + 6 = 9.
        curve[2].position = new Vector3(9, 0, 0);
        host.Step(0.02f);
        Assert.Equal(9, curve.length, 0.001f);

        // The opposite handle turns with its point, and draws the line from (0, 0) to (3, 0) towards (0, 1).
        curve[0].Transform.SetLocalRotationZ(90);
        curve[0].handle1 = Vector3.Left;
        // Halfway, the ends weigh 1/4 each and the handle 1/2: ((0, 0) + 2 * (0, 1) + (3, 0)) / 4
        // = (0.75, 0.5).
        var middle = (Vector3.Up * 2 + new Vector3(3, 0, 0)) / 4; // of a quadratic Bézier curve
        AssertNear(middle, EditorBezierCurve.GetPoint(curve[0], curve[1], 0.5f));
        // The converted handle is relative to the unrotated point, so it is the plain opposite of
        // left.
        Assert.Equal(Vector3.Right, curve.ToBezierCurve()[0].Handle2);

        // A point that joins another curve leaves this one.
        curve[1].curve = new SceneObject().AddComponent<EditorBezierCurve>();
        Assert.Equal(["Point 0", "Point 2"], curve.GetAnchorPoints().Select(point => point.Name));
    }

    [Fact]
    public void Particles_return_on_the_other_side()
    {
        var bounded = new SceneObject().AddComponent<BoundedParticles>();
        bounded.box = bounded.GetOrAddComponent<BoxCollider>();
        bounded.box.Size = new Vector3(10, 0, 10);
        var system = bounded.particleSystem = bounded.GetOrAddComponent<ParticleSystem>();
        system.Emit(1);
        // The box spans -5 to 5, so x is 1 beyond it while z is just inside. Without a velocity,
        // only the component can move the particle.
        system.Particles[0] = system.Particles[0] with { Position = new Vector3(6, 1, 4.9f), Velocity = Vector3.Zero };

        host.Step();

        AssertNear(new Vector3(6 - 10, 0, 4.9f), system.Particles[0].Position); // The box has no height.
    }

    [Fact]
    public void A_copied_animator_poses_only_its_own_object()
    {
        var template = new SceneObject().AddComponent<Animator>();
        // The pose writes the time into x, which makes the time in the state measurable from
        // outside. The last function is the condition for entering the state.
        template.States.Add(new AnimatorState("Ground.Run", (own, time) => own.Transform.SetX(time), own => own.Bools("Runs")));
        template.States.Add(new AnimatorState("Stand", (own, _) => own.Transform.SetX(-1)));
        // The copy shares the functions of the states, so they must act on the `own` they are
        // given. The template never gets Runs and stays in Stand at x = -1.
        var animator = template.InstantiateNew();
        host.Step();
        Assert.True(animator.IsInState("Stand"));

        // x is the time in the state: 0.2 seconds at speed 5.
        animator.Bools("Runs", true);
        animator.Speed = 5;
        // Enters Run first, so that the 0.2 seconds of the next step are spent wholly in that
        // state.
        host.Step();
        host.Step(0.2f);

        // The group and layer can be left out.
        Assert.True(animator.IsInState("Run") && animator.IsInState(Animator.StringToHash("Base Layer.Ground.Run")));
        AssertNear(Vector3.Right, animator.Transform.Position);
        AssertNear(Vector3.Left, template.Transform.Position);
    }

    [Fact]
    public void Repeated_actions_begin_at_once_and_continue_in_a_pause()
    {
        var runs = 0;
        Clock.Scale = 0;
        new SceneObject().AddComponent<SyncActive>().Repeat(2, () => runs++);
        Assert.Equal(1, runs);
        host.Step(5);
        // One run at once and one each after 2 and 4 seconds, which the single long step has to
        // catch up on.
        Assert.Equal(3, runs);
    }
}
