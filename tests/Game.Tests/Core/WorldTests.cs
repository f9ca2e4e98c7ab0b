/*
 * Builds small scenes of boxes, steps the physics and checks what triggers, line checks, clicks
 * and the chase camera find there. Box makes the ground, walls and zones, and its colliders are
 * found by the helpers under test. Newly created or moved objects are followed by a step of the
 * host before the results are read. The nested triggers collect their calls in lists, like a log.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Xunit;

namespace Rollendra.Game.Tests.Core;

/// <summary>Helpers that ask the physics what is where.</summary>
public sealed class WorldTests : IDisposable
{
    /// <summary>
    /// xUnit creates an instance of the class for each test and disposes it afterwards, so no scene
    /// is left over for the next test.
    /// </summary>
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    /// <summary>
    /// Gate hears of each entity, Room only of the first to enter and the last to leave. With a
    /// single ball, both must report the same.
    /// </summary>
    private sealed class Gate : EntityTrigger
    {
        [NotStored] public readonly List<string> Calls = [];
        protected override void OnEnter(GameEntity entity) => Calls.Add("enter " + entity.Name);
        protected override void OnExit(GameEntity entity) => Calls.Add("exit " + entity.Name);
    }

    private sealed class Room : PreciseTrigger<GameEntity>
    {
        [NotStored] public readonly List<string> Calls = [];
        protected override void OnFirstEnter(GameEntity occupant) => Calls.Add("enter " + occupant.Name);
        protected override void OnLastExit(GameEntity occupant) => Calls.Add("exit " + occupant.Name);
    }

    /// <summary>
    /// The position is the centre of the box, so a ground of height 1 at y = -0.5 has its surface
    /// at height 0.
    /// </summary>
    private static BoxCollider Box(Vector3 position, Vector3 size)
    {
        var box = new SceneObject { Transform = { Position = position } }.AddComponent<BoxCollider>();
        box.Size = size;
        return box;
    }

    [Fact]
    public void Triggers_report_a_resting_ball_only_once()
    {
        Box(new Vector3(0, -0.5f, 0), new Vector3(20, 1, 20));
        // The zone reaches from height 0 to 2 and 2 to each side. The ball starts above it at
        // height 3 and has to fall in.
        var zone = Box(Vector3.Up, new Vector3(4, 2, 4));
        zone.IsTrigger = true;
        var gate = zone.SceneObject.AddComponent<Gate>();
        var room = zone.SceneObject.AddComponent<Room>();
        var ball = new SceneObject("ball") { Transform = { Position = new Vector3(0, 3, 0) } };
        ball.AddComponent<SphereCollider>();
        ball.AddComponent<GameEntity>();
        var body = ball.AddComponent<Rigidbody>();
        ball.AddComponent<ConstantForce>().Force = Vector3.Down * 20;

        // Long enough for the ball to fall and then lie still inside. Resting there must cause
        // neither a second "enter" nor an "exit".
        host.Step(5);
        Assert.Equal(["enter ball"], gate.Calls);
        Assert.Equal(["enter ball"], room.Calls);

        // The edge of the zone is 2 away from the middle, so the ball rolls out within the second.
        body.Velocity = new Vector3(8, 0, 0);
        host.Step(1);
        Assert.Equal(["enter ball", "exit ball"], gate.Calls);
        Assert.Equal(["enter ball", "exit ball"], room.Calls);
    }

    [Fact]
    public void Colliders_in_the_way_are_found()
    {
        var (from, to) = (new Vector3(-5, 0, 0), new Vector3(5, 0, 0));
        var wall = Box(Vector3.Zero, Vector3.One);
        var curtain = Box(new Vector3(0, 3, 0), Vector3.One);
        curtain.IsTrigger = true;
        curtain.SceneObject.Layer = Layers.Ground; // The wall is on another layer.
        host.Step();

        Assert.True(Utils.IntersectsCollider(wall, from, to));
        Assert.False(Utils.IntersectsCollider(curtain, from, to));
        // The same line raised to the height of the curtain hits it, so neither being a trigger
        // nor its layer hides a collider from this check.
        Assert.True(Utils.IntersectsCollider(curtain, from + Vector3.Up * 3, to + Vector3.Up * 3));
        // The wall is 1 wide around 0, so its near side is at x = -0.5.
        Assert.True(Utils.ClampPosition(from, Vector3.Right, Layers.Raycast) == new Vector3(-0.5f, 0, 0)); // the first hit
        Assert.True(Utils.ClampPosition(from, Vector3.Up, Layers.Raycast) == from); // no hit

        EngineObject.DestroyNow(wall);
        // A destroyed collider is accepted and counts as not hit.
        Assert.False(Utils.IntersectsCollider(wall, from, to));
    }

    [Fact]
    public void A_click_finds_its_position_in_the_world()
    {
        var touched = new List<Vector3>();
        var touch = new SceneObject().AddComponent<TouchInWorld>();
        touch.OnTouch += touched.Add;
        Box(new Vector3(0, -0.5f, 0), new Vector3(4, 1, 4));
        var camera = new SceneObject { Tag = Tags.MainCamera, Transform = { Position = new Vector3(1, 10, 0) } }.AddComponent<Camera>();
        // The camera looks straight down, where the usual up direction would be parallel to the
        // view, so Forward is given as up.
        camera.Transform.LookAt(new Vector3(1, 0, 0), Vector3.Forward);

        Click(new Vector2(Screen.Width / 2f, Screen.Height / 2f));
        // The corner of the screen looks past the box, which ends 2 from the middle, so this click
        // must not be reported.
        Click(Vector2.Zero);
        Assert.True(Assert.Single(touched) == new Vector3(1, 0, 0));

        // Press and release each get their own step, so that both are noticed.
        void Click(Vector2 position)
        {
            Mouse.MoveTo(position);
            Mouse.Press(MouseButton.Left);
            host.Step();
            Mouse.Release(MouseButton.Left);
            host.Step();
        }
    }

    /// <summary>The ground is at height 0, and the camera's offset would bring it to height 2.</summary>
    [Theory]
    [InlineData(1, 9, 2)]
    [InlineData(3, 9, 3)]
    [InlineData(3, 2.5f, 2.5f)] // it would have to rise for that
    public void Chase_camera_keeps_above_the_ground_but_never_rises(float minDistance, float startHeight, float expectedHeight)
    {
        // The offset asks for height 2, the minimum distance can raise that, and the start height
        // limits it. Row by row: 2 is enough for a distance of 1, a distance of 3 raises it to 3,
        // and a start at 2.5 keeps it at 2.5.
        Box(new Vector3(0, -0.5f, 0), new Vector3(40, 1, 40));
        var camera = new SceneObject { Transform = { Position = new Vector3(0, startHeight, -5) } }.AddComponent<Follow>();
        // Without smoothing, the camera reaches its final height in a single step.
        camera.SmoothFollow = false;
        camera.Offset = new Vector3(0, 2, -5);
        camera.enableSafeZone = true;
        camera.safeZone = minDistance;
        host.Step();
        Assert.Equal(expectedHeight, camera.Transform.Position.y, 0.001f);
    }
}
