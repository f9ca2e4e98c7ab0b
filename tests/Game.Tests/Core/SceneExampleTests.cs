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

/// <summary>Helpers and small components that work on a scene, by examples whose results are known.</summary>
public sealed class SceneExampleTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    private static void AssertNear(Vector3 expected, Vector3 actual) => Assert.True(expected.Distance(actual) < 0.01f, $"It is {actual}.");

    /// <summary>Sees 10 by 10 units of the ground.</summary>
    private static Camera LookingDown()
    {
        var camera = new SceneObject().AddComponent<Camera>();
        camera.Orthographic = true;
        camera.TargetTexture = new RenderTexture(100, 100);
        camera.Transform.SetPositionAndRotation(new Vector3(0, 10, 0), Quaternion.Euler(90, 0, 0));
        return camera;
    }

    [Fact]
    public void Objects_are_found_and_made_along_paths()
    {
        var a = new SceneObject("A");
        var deep = a.GetOrAddChildAtPath("B1/T");
        var c = a.GetOrAddChildAtPath("B1/C");
        var nearest = a.AddChild("T");

        Assert.Equal("A.B1.C", c.GetLongName());
        Assert.Same(deep, a.GetChild("T", recursive: true));
        Assert.Same(nearest, a.GetChild("T"));
        Assert.Same(a, c.GetParentAtPath("A"));
        Assert.Null(a.GetChildAtPath("B1//T", throwIfNotFound: false));
        var missing = Assert.Throws<InvalidOperationException>(() => c.GetParentAtPath("A/B1"));
        Assert.Equal("parent wasn't found at path `A/B1`", missing.Message);

        var visited = "";
        a.Transform.ChildrenTree().Select(part => part.Name).ForEach(node => visited += node.Item);
        Assert.Equal("TCB1TA", visited);
        c.GetOrAddParentAtPath("P/Q");
        Assert.Equal("Q.P.C", c.GetLongName());
    }

    [Fact]
    public void A_piece_combines_meshes_as_parts_of_its_own_and_clears_their_corners()
    {
        var piece = new SceneObject().AddComponent<ProceduralFreeSlide>();
        Mesh[] meshes = [Triangle(float.NaN), Triangle(5)];
        Assert.Equal(2, piece.Combine(meshes).Length);

        var whole = piece.GetComponent<MeshFilter>()!.SharedMesh!;
        Assert.Equal([3, 4, 5], whole.GetTriangles(1));
        Assert.All([whole, meshes[0]], mesh => Assert.Equal(new Vector3(0, 1, 2), mesh.Vertices[0]));

        static Mesh Triangle(float x) => new() { Vertices = [new(x, 1, 2), Vector3.Up, Vector3.Right], Triangles = [0, 1, 2] };
    }

    [Fact]
    public void Clearing_spares_what_is_off_and_the_transform()
    {
        var root = new SceneObject();
        var hidden = root.AddChild("Off");
        hidden.Deactivate();
        var below = root.GetOrAddChildAtPath("On/Below");
        root.AddComponent<BoxCollider>();
        Assert.True(root.HasComponent("Collider"));

        root.ClearChildren();
        root.ClearComponents();
        host.Step(0.02f);

        Assert.Equal([hidden], root.GetChildren());
        Assert.Equal(["Transform"], root.GetComponentsNames());
        Assert.False(new List<SceneObject>().AddIfNotNull(below));
    }

    [Fact]
    public void Meshes_are_measured_in_the_space_of_their_root_without_being_copied()
    {
        var root = new SceneObject();
        Assert.Null(root.GetLocalCompositeMeshBounds());
        root.Transform.Position = new Vector3(7, 0, 0);
        var part = root.AddChild("Part").AddComponent<MeshFilter>();
        var mesh = part.SharedMesh = new Mesh { Bounds = new Bounds(Vector3.Zero, Vector3.One * 2) };
        part.Transform.SetLocalRotationY(45);

        AssertNear(new Vector3(1.414f, 1, 1.414f), root.GetCompositeMeshBounds().Max);
        Assert.Same(mesh, part.SharedMesh);
    }

    [Theory]
    [InlineData(1, -30)]
    [InlineData(2, -15)]
    public void A_rectangle_beyond_the_edge_is_told_the_way_back(float scale, float shift)
    {
        var canvas = Canvas.Create("Canvas");
        canvas.ScaleFactor = scale;
        var rect = (RectTransform)SceneObject.WithRect("Panel", canvas.Transform).Transform;
        rect.SetSize(100, 50);
        host.Step(0.02f);
        Assert.Equal(Vector2.Zero, rect.FitIntoCanvas());

        rect.SetRightTopPosition(new Vector2((Screen.Width / 2f + 30) / scale, 0));
        AssertNear(new Vector2(shift, 0), rect.FitIntoCanvas());

        var twin = (RectTransform)SceneObject.WithRect("Twin", canvas.Transform).Transform;
        twin.SetPivotAndAnchors(Vector2.One);
        Assert.Equal(rect.GetWorldRect(), twin.CopyFrom(rect).GetWorldRect());
    }

    [Theory]
    [InlineData(-3, 20, 0, 2, 2)]
    [InlineData(-17, 20, 0, -2, -2)]
    [InlineData(1, 8, 0, 0, 5)]
    [InlineData(-3, 20, 11, 0, 0)]
    public void A_bounded_camera_is_pushed_back(float left, float width, float minWidth, float firstX, float secondX)
    {
        var bounded = LookingDown().GetOrAddComponent<BoundedCamera>();
        bounded.Ground = new SceneObject().Transform;
        bounded.Bounds = new Rect(left, -50, width, 100);
        bounded.MinimumCameraRect = new Vector2(minWidth, 0);

        foreach (var x in new[] { firstX, secondX })
        {
            host.Step();
            AssertNear(new Vector3(x, minWidth > 0 ? 0 : 10, 0), bounded.Transform.Position);
        }
    }

    [Fact]
    public void Zooming_fills_the_view_with_the_box()
    {
        var camera = LookingDown();
        var box = new Bounds(new Vector3(3, 0, -2), new Vector3(8, 1, 4));
        camera.ZoomOrtho(box);

        var covered = camera.WorldToScreenBounds(box);
        AssertNear(new Vector2(0, 0.25f), covered.Min);
        AssertNear(new Vector2(1, 0.75f), covered.Max);
        AssertNear(box.center, camera.ViewportPointToGround(covered.Center)!.Value);
    }

    [Fact]
    public void Followers_take_their_places_with_the_physics_steps()
    {
        var ball = new SceneObject().Transform;
        ball.Position = new Vector3(3, 2, 0);
        var chasing = new SceneObject().AddComponent<FollowRigidbody>();
        chasing.Following = ball;
        chasing.SmoothFollow = false;
        chasing.LockY = true;
        chasing.Offset = new Vector3(0, 0, -4);
        var circling = LookingDown().GetOrAddComponent<FollowRotate>();
        circling.Follow = ball;
        circling.Axis = Vector3.Up;
        circling.FollowSpeed = 50;
        circling.Offset = 4;

        host.Step(0.1f);

        AssertNear(new Vector3(3, 0, -4), chasing.Transform.Position);
        AssertNear(new Vector3(7, 2, 0), circling.Transform.Position);
        AssertNear(Vector3.Left, circling.Transform.Forward);
    }

    [Fact]
    public void A_curve_in_the_scene_follows_its_points()
    {
        var curve = new SceneObject().AddComponent<EditorBezierCurve>();
        foreach (var position in new Vector3[] { default, new(3, 0, 0), new(3, 4, 0) }) curve.AddPointAt(position);
        curve.close = true;
        Assert.Equal(12, curve.length, 0.001f);
        AssertNear(new Vector3(1.8f, 2.4f, 0), curve.GetPointAt(0.75f));
        AssertNear(curve[2].position, curve.GetPointAt(1));

        curve[2].position = new Vector3(6, 0, 0);
        curve.close = false;
        Assert.Equal(6, curve.length, 0.001f);
        curve[2].position = new Vector3(9, 0, 0);
        host.Step(0.02f);
        Assert.Equal(9, curve.length, 0.001f);

        curve[0].Transform.SetLocalRotationZ(90);
        curve[0].handle1 = Vector3.Left;
        AssertNear(new Vector3(0.75f, 0.5f, 0), EditorBezierCurve.GetPoint(curve[0], curve[1], 0.5f));
        Assert.Equal(Vector3.Right, curve.ToBezierCurve()[0].Handle2);

        curve[1].curve = new SceneObject().AddComponent<EditorBezierCurve>();
        Assert.Equal(["Point 0", "Point 2"], curve.GetAnchorPoints().Select(point => point.Name));
    }

    [Fact]
    public void Particles_come_back_in_at_the_other_side()
    {
        var bounded = new SceneObject().AddComponent<BoundedParticles>();
        bounded.box = bounded.GetOrAddComponent<BoxCollider>();
        bounded.box.Size = new Vector3(10, 0, 10);
        var system = bounded.particleSystem = bounded.GetOrAddComponent<ParticleSystem>();
        system.Emit(1);
        system.Particles[0] = system.Particles[0] with { Position = new Vector3(6, 1, 4.9f), Velocity = Vector3.Zero };

        host.Step();

        AssertNear(new Vector3(-4, 0, 4.9f), system.Particles[0].Position);
    }

    [Fact]
    public void A_copied_animator_poses_its_own_figure_by_the_wanted_state()
    {
        var template = new SceneObject().AddComponent<Animator>();
        template.States.Add(new AnimatorState("Ground.Run", (own, time) => own.Transform.SetX(time), own => own.Bools("Runs")));
        template.States.Add(new AnimatorState("Stand", (own, _) => own.Transform.SetX(-1)));
        var animator = template.InstantiateNew();
        host.Step();
        Assert.True(animator.IsInState("Stand"));

        animator.Bools("Runs", true);
        animator.Speed = 5;
        host.Step();
        host.Step(0.2f);

        Assert.True(animator.IsInState("Run") && animator.IsInState(Animator.StringToHash("Base Layer.Ground.Run")));
        AssertNear(Vector3.Right, animator.Transform.Position);
        AssertNear(Vector3.Left, template.Transform.Position);
    }

    [Fact]
    public void Repeating_begins_at_once_and_goes_on_in_a_pause()
    {
        var runs = 0;
        Clock.Scale = 0;
        new SceneObject().AddComponent<SyncActive>().Repeat(2, () => runs++);
        Assert.Equal(1, runs);
        host.Step(5);
        Assert.Equal(3, runs);
    }
}
