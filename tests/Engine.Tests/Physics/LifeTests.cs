/*
 * Checks that bodies and colliders stay consistent when they are moved, scaled, copied, disabled
 * or turned from ground into bodies and back. Physics steps last 0.02 s, while some tests draw
 * frames of 1/144 s, so a body has a true position, which steps use, and a drawn one, which its
 * Transform shows in frames. Small components record or cause movement from inside the engine's
 * callbacks, and the tests compare the results after running a HeadlessHost or a Track. One test
 * measures the memory that a step allocates.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Physics;

/// <summary>Bodies and colliders come, go and change their kind while the game runs.</summary>
public class LifeTests
{
    private sealed class Recorder : Component
    {
        /// <summary>
        /// Both lists read the same Transform, but at different moments: within a physics step it
        /// must show the true position, within a frame the drawn one.
        /// </summary>
        public readonly List<Vector3> InSteps = [], InFrames = [];
        protected override void PhysicsStep() => InSteps.Add(Transform.Position);
        protected override void Update() => InFrames.Add(Transform.Position);
    }

    /// <summary>With frames of 1/144 s, some frames have a physics step and others don't, but the drawn movement must be even.</summary>
    [Theory, InlineData(false), InlineData(true)]
    public void Bodies_are_drawn_between_steps_but_steps_see_true_positions(bool isKinematic)
    {
        using var host = new HeadlessHost { FrameLength = 1 / 144f };
        var body = new SceneObject("Body").AddComponent<Rigidbody>();
        body.SceneObject.AddComponent<SphereCollider>();
        var recorder = body.SceneObject.AddComponent<Recorder>();
        body.IsKinematic = isKinematic;
        // Both cases move at the same speed: the Mover's 0.1 per step of 0.02 s is 5 per second.
        // Gravity may act too, since just x is compared.
        if (isKinematic) body.SceneObject.AddComponent<Mover>();
        else body.Velocity = new Vector3(5, 0, 0);
        host.Step(1);

        // The speed is 5. At first, there are no two steps to draw between.
        for (var i = 1; i < recorder.InSteps.Count; i++) Assert.Equal(0.1f, recorder.InSteps[i].x - recorder.InSteps[i - 1].x, 1e-4f);
        // Without smoothing, a frame would move the body by 0 or by a whole 0.1 instead of 5 / 144
        // = 0.035. The first ten frames cover more than three steps, which is enough to have two
        // steps to draw between.
        for (var i = 10; i < recorder.InFrames.Count; i++)
            Assert.Equal(5 / 144f, recorder.InFrames[i].x - recorder.InFrames[i - 1].x, 1e-3f);
        // The drawn position lies between the last two steps, so it may lag behind the true one
        // but not run ahead.
        Assert.True(body.Position.x >= body.Transform.Position.x);
    }

    [Fact]
    public void A_marble_on_a_moving_lift_is_drawn_without_a_gap()
    {
        using var track = new Track(1 / 144f);
        var lift = track.Box(new Vector3(0, -0.5f, 0), new Vector3(3, 1, 3)).SceneObject.AddComponent<Rigidbody>();
        lift.IsKinematic = true;
        // The lift rises by 0.1 in 0.02 s, a speed of 5. If the ball and the lift were drawn at
        // different moments, the gap between them could be up to 0.1, far above the limit of
        // 0.002.
        lift.SceneObject.AddComponent<Mover>().PerStep = new Vector3(0, 0.1f, 0);
        var ball = track.RollingBall(new Vector3(0, 0, 0), Vector3.Zero);
        for (var frame = 0; frame < 200; frame++)
        {
            track.Step();

            // By then, the ball has the lift's speed.
            if (frame > 40) Assert.Equal(0.5f + Track.Radius, ball.Transform.Position.y - lift.Transform.Position.y, 0.002f);
        }

        // A lift that stood still would pass the gap check too. In 200 / 144 = 1.39 s it should
        // rise by almost 7.
        Assert.True(ball.Position.y > 5);
    }

    /// <summary>Moves a kinematic body at a speed of 5.</summary>
    private sealed class Mover : Component
    {
        public Vector3 PerStep = new(0.1f, 0, 0);

        protected override void PhysicsStep()
        {
            var body = GetComponent<Rigidbody>()!;
            // The target is counted from the body's true position. Counting from the drawn one,
            // which lags, would make the steps uneven.
            body.MoveTo(body.Position + PerStep, body.Rotation);
        }
    }

    [Theory, InlineData(false), InlineData(true)]
    public void A_position_that_is_set_between_steps_is_kept(bool isKinematic)
    {
        using var host = new HeadlessHost { FrameLength = 1 / 144f };
        var body = new SceneObject("Body").AddComponent<Rigidbody>();
        body.SceneObject.AddComponent<SphereCollider>();
        body.IsKinematic = isKinematic;
        body.Velocity = new Vector3(5, 0, 0);
        host.Step(0.5f);

        // The drawn position must jump as well: smoothing from the old place would show values far
        // below 100. Ten frames at a speed of 5 add at most 10 · 5 / 144 = 0.35, within the limit
        // of 0.5.
        body.Transform.Position = new Vector3(100, 0, 0);
        for (var frame = 0; frame < 10; frame++)
        {
            host.Step();
            Assert.InRange(body.Transform.Position.x, 100, 100.5f);
        }

        body.Position = new Vector3(-100, 0, 0);
        // The new position can be read back before any frame or step has run.
        Assert.Equal(-100, body.Position.x);
        host.Step();
        Assert.InRange(body.Transform.Position.x, -100, -99.8f);
    }

    [Fact]
    public void A_block_can_become_a_crate_and_ground_again_and_be_disabled()
    {
        using var track = new Track();
        track.Box(new Vector3(0, -0.5f, 0), new Vector3(6, 1, 6));
        var block = track.Box(new Vector3(0, 3, 0), Vector3.One);
        var ball = track.Ball(new Vector3(0, 3.5f + Track.Radius, 0));
        track.Run(0.5f);
        Assert.Equal(3.5f + Track.Radius, ball.Position.y, 0.001f);

        // A kinematic body stays in the air.
        var body = block.SceneObject.AddComponent<Rigidbody>();
        body.IsKinematic = true;
        // A kinematic body must ignore this force as well as gravity, so its height is compared
        // without a tolerance.
        body.SceneObject.AddComponent<ConstantForce>().Force = Track.Gravity;
        track.Run(0.5f);
        Assert.Equal(3, body.Position.y);

        body.IsKinematic = false;
        track.Run(1.5f);
        Assert.Equal(0.5f, body.Position.y, 0.02f);

        // Ground carries the ball again.
        body.IsKinematic = true;
        body.Transform.Position = new Vector3(0, 2, 0);
        ball.Position = new Vector3(0, 2.5f + Track.Radius, 0);
        ball.Velocity = ball.AngularVelocity = Vector3.Zero;
        track.Run(0.5f);
        Assert.Equal(2, body.Position.y);
        Assert.Equal(2.5f + Track.Radius, ball.Position.y, 0.001f);

        // Without its body, the block is plain ground again and would still carry the ball.
        // Disabling the collider then has to let a ball fall that was at rest on it.
        EngineObject.DestroyNow(body);
        block.Enabled = false;
        track.Run(0.5f);
        Assert.True(ball.Position.y < 1);
    }

    /// <summary>A level's objects are made at the origin, then scaled, moved and put under parents that move as well.</summary>
    [Fact]
    public void Colliders_follow_blocks_that_are_moved_while_a_level_loads()
    {
        using var track = new Track();
        var root = new SceneObject("Level").Transform;
        var groups = Enumerable.Range(0, 10).Select(_ => new SceneObject("Group", root).Transform).ToArray();
        for (var i = 0; i < 100; i++)
        {
            var block = track.Box(Vector3.Zero, Vector3.One);
            block.Transform.SetParent(groups[i / 10], keepWorld: false);

            // Only the last size counts.
            var box = (BoxCollider)block;
            // This size must leave no trace: with the centre at -0.5, its top would be at 3 and
            // block the ball's way, while the final size puts the top at 0.
            box.Size = new Vector3(1, 7, 1);
            box.Center = new Vector3(0.5f, -0.5f, 0.5f);
            box.Size = Vector3.One;
            block.Transform.LocalPosition = new Vector3(i % 10, 0, 0);

            // A cast into the half-built level must not fix the colliders in their places.
            if (i == 50) Assert.True(Casts.Ray(new Vector3(0.5f, 5, 0.5f), Vector3.Down, out _));
        }

        // The groups lay on top of each other until now. Spreading them along z makes a floor of
        // 10 by 10, so a collider left behind in the first row would let the ball at z = 5.5 fall.
        for (var i = 0; i < 10; i++) groups[i].LocalPosition = new Vector3(0, 0, i);
        var ball = track.RollingBall(new Vector3(0.6f, 0.5f, 5.5f), new Vector3(4, 0, 0));
        // The ball already waits at the height that the floor gets here. In 2 s it rolls from 0.6
        // to 8.6, over the seams between blocks but not off the edge.
        root.Position = new Vector3(0, 0.5f, 0);
        track.Run(2);
        Assert.Equal(0.5f + Track.Radius, ball.Position.y, 0.001f);
        Assert.Equal(4, ball.Velocity.x, 0.01f);
    }

    [Fact]
    public void A_scaled_or_copied_marble_keeps_its_settings()
    {
        using var track = new Track();
        track.Blocks(-3, 3, -3, 3);
        var ball = track.Ball(new Vector3(0, 1, 0));
        ball.Drag = 0.25f;
        ball.Velocity = new Vector3(3, 0, 0);
        track.Run(0.5f);
        ball.Velocity = ball.AngularVelocity = Vector3.Zero;

        // The scale of a marble is its radius.
        ball.Transform.LocalScale = Vector3.One * 0.8f;
        // The larger ball starts partly inside the floor, so this run also gives it time to be
        // pushed out.
        track.Run(1);
        Assert.Equal(0.8f, ball.Position.y, 0.001f);

        // Track.Ball sets full grip and no spin limit.
        var copy = Copies.Make(ball);
        Assert.Equal((0.25f, float.PositiveInfinity, Vector3.Zero), (copy.Drag, copy.MaxAngularVelocity, copy.Velocity));
        copy.Position = new Vector3(0, 3, 0);
        // The copy must have its own surface. If the two shared one, the check at the end would
        // read 0.1 from the first ball.
        copy.GetComponent<SphereCollider>()!.Surface.DynamicFriction = 0.1f;
        track.Run(1);

        // The copy has fallen, and may lean on the ball.
        Assert.True(copy.Position.y < 1.7f);
        Assert.Equal(Surface.FullGrip, ball.GetComponent<SphereCollider>()!.Surface.DynamicFriction);
    }

    [Fact]
    public void A_steady_step_allocates_nothing()
    {
        using var track = new Track();
        track.Blocks(-10, 10, -10, 10);
        track.Mesh(TestMeshes.Grid(-10, 10, -10, 10, 0.5f));
        track.Trigger(Vector3.Zero, new Vector3(5, 5, 5));
        var lift = track.Box(new Vector3(0, 0.5f, 0), new Vector3(2, 1, 2));
        var balls = Enumerable.Range(0, 30)
            .Select(i => track.RollingBall(new Vector3(i % 6 * 1.5f - 4, 1, i / 6 * 1.5f - 4), Vector3.Zero)).ToArray();
        var crate = track.Crate(new Vector3(8, 2, 8), Vector3.One);
        var random = new Random(3);
        // Keeps contacts changing: the lift rises and sinks, and the balls get random pushes plus
        // a pull to the centre that holds them on the floor. The fixed seed gives the same pushes
        // in each run.
        void Steer()
        {
            lift.Transform.Position = new Vector3(0, 0.5f + 0.2f * MathF.Sin((float)Clock.Time), 0);
            foreach (var ball in balls)
                ball.AddForce((new Vector3(random.NextSingle() - 0.5f, 0, random.NextSingle() - 0.5f) * 60) - ball.Position * 2);
        }

        // These 400 steps let lists grow to their working size before anything is measured.
        track.Run(8, Steer);
        var allocated = 0L;
        var steps = 0;
        for (var step = 0; step < 200; step++)
        {
            // Steering stays outside the measured span, so its own allocations don't count.
            Steer();
            var before = GC.GetAllocatedBytesForCurrentThread();
            PhysicsScene.BeginSteps();
            PhysicsScene.Step();
            PhysicsScene.Show();
            var bytes = GC.GetAllocatedBytesForCurrentThread() - before;
            allocated += bytes;
            if (bytes > 0) steps++;
        }

        // Lists may still grow once when more balls than ever meet.
        Assert.True(steps <= 2, $"{allocated} bytes in {steps} of 200 steps");
    }

    [Theory, InlineData(false), InlineData(true)]
    public void A_marble_that_was_disabled_right_after_a_move_continues_there(bool onlyCollider)
    {
        using var track = new Track();
        track.Blocks(-2, 12, -2, 2);
        var ball = track.RollingBall(Vector3.Zero, new Vector3(3, 0, 0));
        var other = track.RollingBall(new Vector3(2, 0, 1), new Vector3(3, 0, 0));
        track.Run(0.1f);

        // No step runs between the move and the disabling, so the move must not get lost while the
        // ball is out of the simulation.
        ball.Transform.Position = new Vector3(8, 5, 0);
        if (onlyCollider) ball.GetComponent<Collider>()!.Enabled = false;
        else ball.SceneObject.Active = false;
        Assert.Equal(5, ball.Position.y);
        track.Run(0.1f);
        ball.GetComponent<Collider>()!.Enabled = true;
        ball.SceneObject.Active = true;
        // The ball falls from 5 in about 0.45 s, then rolls on. Its speed of 3 takes it from 8 to
        // about 11, which shows that it kept its velocity too.
        track.Run(1);

        // From 8 to about 11. The other ball was not disturbed.
        Assert.InRange(ball.Position.x, 9, 12);
        Assert.True(other.Position.x > 3);
    }
}
