/*
 * Puts rigid bodies into small simulated scenes and checks where they end up, how fast they move
 * and what happens on the way. A test builds a Track, places bodies in it, sets velocities or
 * flags, and then advances it with Run, Step or MaxDuring. Callbacks follow the steps, so that
 * short peaks count and not just the final state. RollingBall takes the point below the ball,
 * while Ball takes its centre, so a ball at rest on ground of height 0 has its centre at
 * Track.Radius. Measurements go to plain assertions or to a Limits object, whose Check comes last.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Physics;

/// <summary>Marbles, crates and shards meet each other.</summary>
public class BodyTests
{
    [Fact]
    public void Marbles_collide_even_at_high_speed()
    {
        var limits = new Limits();
        using var track = new Track();
        track.Blocks(-10, 20, -2, 2);
        var first = track.RollingBall(Vector3.Zero, new Vector3(8, 0, 0));
        var second = track.RollingBall(new Vector3(3, 0, 0), Vector3.Zero);
        var highest = 0f;
        var overlap = 0f;
        track.Run(1, () =>
        {
            // Subtracting the radius turns the centre's height into the gap below the ball, which
            // is 0 while it lies on the blocks.
            highest = MathF.Max(highest, MathF.Max(first.Position.y, second.Position.y) - Track.Radius);
            // Two radii less the distance of the centres is positive only while the balls overlap.
            // Starting from 0 ignores the time when they are apart.
            overlap = MathF.Max(overlap, 2 * Track.Radius - Vector3.Distance(first.Position, second.Position));
        });
        limits.AtLeast(second.Velocity.x, 3, "a ball at 8 hits one at rest: speed handed on");
        limits.AtMost(highest, 0.1, "the same: hops by");
        limits.AtMost(overlap, 0.01, "the same: overlap");

        // Without ground and gravity, only the collision can change the velocities. The balls
        // approach at 100, which is 2 units in a step of 0.02 s and more than twice their width of
        // 0.82, so a check for overlap at the end of each step could miss the contact.
        using var air = new Track();
        var left = air.Ball(new Vector3(-5, 0, 0), hasGravity: false);
        var right = air.Ball(new Vector3(5, 0, 0), hasGravity: false);
        left.Velocity = new Vector3(50, 0, 0);
        right.Velocity = new Vector3(-50, 0, 0);
        air.Run(0.4f);
        limits.Holds(left.Position.x < right.Position.x, "two balls that meet at 100 don't pass through each other");
        // Both balls are made alike and start with opposite velocities, so the sum of their
        // velocities has to stay at zero whatever the bounce is like.
        limits.AtMost((left.Velocity + right.Velocity).Length, 0.001, "the same: momentum gained or lost");
        limits.Check();
    }

    /// <summary>
    /// Starts four balls deep inside each other on a circle of radius 0.15. The solver has to
    /// separate them without turning the overlap into a burst of speed.
    /// </summary>
    [Fact]
    public void Overlapping_marbles_are_pushed_apart_gently()
    {
        using var track = new Track();
        track.Blocks(-4, 4, -4, 4);
        var balls = new Rigidbody[4];
        for (var i = 0; i < 4; i++)
        {
            // Neighbours are 0.21 apart, but 0.82 wide.
            var (sine, cosine) = MathF.SinCos(i * MathF.PI / 2);
            balls[i] = track.RollingBall(new Vector3(sine, 0, cosine) * 0.15f, Vector3.Zero);
        }

        var fastest = 0f;
        var highest = 0f;
        var apart = false;
        var last = balls.Select(ball => ball.Position).ToArray();
        track.Run(2, () =>
        {
            for (var i = 0; i < 4; i++)
            {
                // The speed comes from the distance covered in a step and not from Velocity, so a
                // correction that moves a ball without changing its velocity counts too.
                fastest = MathF.Max(fastest, Vector3.Distance(balls[i].Position, last[i]) / Clock.StepLength);
                highest = MathF.Max(highest, balls[i].Position.y - Track.Radius);
                last[i] = balls[i].Position;
            }

            // Once true, this stays true, so the balls may touch again later. Balls 0 and 1 are
            // neighbours, and the 0.01 forgives a slight remaining overlap.
            apart |= Vector3.Distance(balls[0].Position, balls[1].Position) > 2 * Track.Radius - 0.01f;
        });
        var limits = new Limits();
        limits.AtMost(fastest, 2, "four balls overlapped by 0.6 part with");
        limits.AtMost(highest, 0.01, "jump up by");
        limits.Holds(apart, "are free of each other within 2 s");
        limits.AtMost(balls.Max(ball => ball.Velocity.Length), 0.01, "speed left afterwards");
        limits.Check();
    }

    /// <summary>
    /// Drops a crowded heap into a round tube, where the curved wall squeezes the balls together,
    /// and checks that none is forced through and that all motion dies down.
    /// </summary>
    [Fact]
    public void A_heap_of_marbles_in_a_tube_comes_to_rest()
    {
        using var track = new Track();
        const float radius = 2;
        track.Mesh(TestMeshes.Tube(length: 12, radius, sides: 24));
        var balls = new List<Rigidbody>();
        // Three balls form a layer, with 0.7 between them in x and 0.4 between layers. Both are
        // less than the width of 0.82, so the heap starts under pressure. Ball 19 is in layer 6,
        // at a height of 0.5 + 6 * 0.4 = 2.9, still inside the tube.
        for (var i = 0; i < 20; i++)
            balls.Add(track.RollingBall(new Vector3(5 + i % 3 * 0.7f, 0.5f + i / 3 * 0.4f, i % 2 * 0.5f - 0.25f), Vector3.Zero));
        // Rolling friction takes energy out of the heap, so that it can settle within the 6 s.
        foreach (var ball in balls) ball.RollingFriction = 0.05f;
        track.Run(6);
        // The tube is 12 long, and balls that rolled out of an end don't count. At least one has
        // to remain, because Max below throws on an empty list.
        var inside = balls.Where(ball => ball.Position.x is > 0 and < 12).ToList();

        // The tube's axis is as high as its radius.
        var limits = new Limits();
        // Measures from the axis to the ball's centre, across the tube. A ball counts only when
        // its centre is beyond the wall, not when its surface sinks in a little.
        var pressedOut = inside.Count(ball => new Vector2(ball.Position.y - radius, ball.Position.z).Length > radius);
        limits.AtMost(pressedOut, 0, "balls pressed out of a tube");
        limits.AtMost(inside.Max(ball => ball.Velocity.Length), 0.1, "speed left after 6 s");
        limits.Check();
    }

    /// <summary>
    /// Moves a ball through its parent instead of through the solver. The ball has to keep its
    /// place and its written velocity exactly, push a free ball ahead of it, and go on with that
    /// velocity when it is released.
    /// </summary>
    [Fact]
    public void A_kinematic_marble_follows_its_parent_and_pushes_others()
    {
        using var track = new Track();
        track.Blocks(-2, 12, -2, 2);
        var arm = new SceneObject("Arm").Transform;
        var held = track.RollingBall(Vector3.Zero, Vector3.Zero);
        var free = track.RollingBall(new Vector3(2, 0, 0), Vector3.Zero);
        held.IsKinematic = true;
        held.Transform.SetParent(arm);
        // The written velocity matches the arm's movement below, so the contact with the free ball
        // sees the speed at which the held ball really moves.
        held.Velocity = new Vector3(5, 0, 0);

        // 0.1 in each step is a speed of 5.
        track.Run(1, () => arm.Position += new Vector3(0.1f, 0, 0));

        var limits = new Limits();
        limits.AtMost(Vector3.Distance(held.Position, arm.Position + new Vector3(0, Track.Radius, 0)), 1e-4, "off its place by");
        limits.AtMost(MathF.Abs(held.Velocity.x - 5), 0, "off its written velocity by");
        limits.AtLeast(free.Position.x - held.Position.x, 2 * Track.Radius - 0.1, "distance of a free ball that it pushes along");

        // The ball leaves the arm before it stops being kinematic, so that from then on only the
        // solver moves it.
        held.Transform.SetParent(null);
        held.IsKinematic = false;
        track.Run(0.1f);

        // A ball that starts to roll keeps 5 / 7 of its speed.
        limits.AtLeast(held.Velocity.x, 3.5, "let go at the velocity written before: rolls on with");
        limits.Check();
    }

    [Fact]
    public void Marbles_push_crates_along_and_support_a_slab()
    {
        var limits = new Limits();
        using var track = new Track();
        track.Blocks(-3, 20, -2, 2);
        // The crate's near side is at 3.5, so the ball touches it after rolling about 3.09, which
        // takes it roughly 0.4 of the 1.5 s.
        var crate = track.Crate(new Vector3(4, 0.5f, 0), Vector3.One, 0.5f);
        var ball = track.RollingBall(Vector3.Zero, new Vector3(8, 0, 0));
        // Pushing against the crate could also force the ball down. The difference is positive
        // when its centre is lower than on flat ground.
        var deepest = track.MaxDuring(1.5f, () => Track.Radius - ball.Position.y);
        limits.AtLeast(crate.Position.x - 4, 0.3, "a ball at 8 pushes a crate of half its mass along by");
        limits.AtMost(deepest, 0.02, "the same: ball pressed into the ground by");

        using var table = new Track();
        table.Blocks(-3, 3, -3, 3);
        Vector3[] positions = [new(-0.7f, 0, -0.7f), new(0.7f, 0, -0.7f), new(0, 0, 0.7f)];
        var legs = positions.Select(position => table.RollingBall(position, Vector3.Zero)).ToArray();
        // The slab's lower side starts at 0.82 + 0.26 - 0.25 = 0.83, which is 0.01 above the
        // balls, so it settles on them rather than starting inside them.
        var slab = table.Crate(new Vector3(0, 2 * Track.Radius + 0.26f, 0), new Vector3(2.4f, 0.5f, 2.4f));
        var pressed = table.MaxDuring(2, () => legs.Max(support => Track.Radius - support.Position.y));
        limits.AtMost(pressed, 0.02, "a slab that lies on three balls presses them into the ground by");
        limits.AtMost(MathF.Abs(slab.Position.y - 2 * Track.Radius - 0.25f), 0.05, "the same: slab off its height by");
        limits.Check();
    }

    /// <summary>A crate on ice has to slide on for ever, whatever the floor is made of.</summary>
    [Theory, InlineData("one block"), InlineData("blocks"), InlineData("triangles")]
    public void A_sliding_crate_feels_no_seams(string ground)
    {
        // All three floors have their top at a height of 0 and differ only in their seams. The
        // crate covers z from -0.2 to 0.6, so it lies unevenly across the seam at 0.
        using var track = new Track();
        if (ground == "one block") track.Box(new Vector3(20, -0.5f, 0), new Vector3(60, 1, 6), surface: Surface.Ice());
        if (ground == "blocks") track.Blocks(-3, 40, -2, 2, surface: Surface.Ice());
        if (ground == "triangles") track.Mesh(TestMeshes.Grid(-3, 40, -3, 3, 0.5f)).Surface = Surface.Ice();
        var crate = track.Crate(new Vector3(0, 0.5f, 0.2f), new Vector3(0.8f, 1, 0.8f));
        crate.GetComponent<BoxCollider>()!.Surface = Surface.Ice();
        // The crate settles first, and its height is read afterwards, so a constant small sinking
        // doesn't count as an error.
        track.Run(0.5f);
        var height = crate.Position.y;
        crate.Velocity = new Vector3(6, 0, 0);
        // In 5 s at 6, the crate covers 30 units, which keeps it on every one of the floors.
        var heightError = track.MaxDuring(5, () => MathF.Abs(crate.Position.y - height));

        var limits = new Limits();
        limits.AtMost(MathF.Abs(crate.Velocity.x - 6), 0.05, "speed changed by");
        limits.AtMost(crate.AngularVelocity.Length, 0.02, "turns with");
        limits.AtMost(heightError, 0.01, "height off by");
        limits.Check();
    }

    /// <summary>
    /// Bodies at rest are put to sleep, and nothing hits this pile when its support is moved or
    /// destroyed. It has to notice the change in the ground by itself, or it would hang in the air.
    /// </summary>
    [Fact]
    public void A_pile_of_crates_falls_asleep_and_wakes_when_its_ground_moves()
    {
        using var track = new Track();
        var floor = track.Box(new Vector3(0, -0.5f, 0), new Vector3(4, 1, 4));
        // The crates start 0.05 apart and drop onto each other, so the top centre goes from 3.65
        // to 3.5. ToArray creates them once; a lazy query would create new crates each time it is
        // read.
        var pile = Enumerable.Range(0, 4).Select(i => track.Crate(new Vector3(0, 0.5f + i * 1.05f, 0), Vector3.One)).ToArray();
        track.Run(4);
        var limits = new Limits();
        limits.AtMost(pile.Max(crate => crate.Velocity.Length), 0.01, "speed of the pile");
        limits.AtMost(MathF.Abs(pile[3].Position.y - 3.5f), 0.08, "top crate off its height by");
        // The pattern also fails if the solver body is of another kind, so a crate that never
        // became a loose body can't pass as asleep.
        limits.Holds(pile.All(crate => crate.SolverBody is LooseBody { JitterBody.IsActive: false }), "the pile sleeps and costs nothing");

        // The floor's top goes from 0 to -2, so the top crate belongs at 3.5 - 2 = 1.5. Falling by
        // 2 at a gravity of 50 takes about 0.28 s, which leaves time to settle.
        floor.Transform.Position += new Vector3(0, -2, 0);
        track.Run(1);
        limits.AtMost(MathF.Abs(pile[3].Position.y - 1.5f), 0.1, "the floor jumped down by 2: top crate off its height by");

        EngineObject.DestroyNow(floor.SceneObject);
        track.Run(0.5f);
        // Half a second of free fall is about 6 units, so even a crate that wakes somewhat late
        // gets below -1.
        limits.AtMost(pile.Max(crate => crate.Position.y), -1, "the floor is gone: highest crate after half a second");
        limits.Check();
    }

    [Fact]
    public void Crates_stay_on_lifts_and_shards_don_t_fly_through_thin_ground()
    {
        var limits = new Limits();
        using var track = new Track();
        var lift = track.Box(new Vector3(0, -0.5f, 0), new Vector3(3, 1, 3));
        var crate = track.Crate(new Vector3(0.2f, 0.5f, 0), Vector3.One);
        // Lets the crate fall asleep, so that the lift has to wake it as well as carry it.
        track.Run(2);
        var heightError = 0f;
        for (var step = 1; step <= 150; step++)
        {
            // 0.04 in each step is a speed of 2.
            lift.Transform.Position = new Vector3(step * 0.01f, step * 0.04f - 0.5f, 0);
            track.Step();
            heightError = MathF.Max(heightError, MathF.Abs(crate.Position.y - 0.5f - step * 0.04f));
        }

        limits.AtMost(heightError, 0.03, "lift rising at 2: crate that slept on it is off its height by");
        // The crate began 0.2 beside the lift's middle. Only friction carries it sideways, so this
        // offset shows whether it slipped.
        limits.AtMost(MathF.Abs(crate.Position.x - lift.Transform.Position.x - 0.2f), 0.1, "the same: left behind by");

        using var floor = new Track();
        floor.Mesh(TestMeshes.Grid(-20, 20, -20, 20, 0.5f));
        // A fixed seed throws the shards in the same way in every run.
        var random = new Random(7);
        var shards = Enumerable.Range(0, 60)
            .Select(i => floor.Crate(new Vector3(i % 8 - 4, 1, i / 8 - 4), new Vector3(0.15f, 0.1f, 0.2f), 0.1f)).ToArray();
        foreach (var shard in shards)
        {
            shard.SceneObject.Layer = BuiltInLayers.Debris;
            // Downwards, the speed is between 10 and 60, up to 1.2 in a step, while a shard is
            // only 0.1 thick. Sideways it stays below 10, so within 1 s no shard flies past the
            // mesh's edge at 20.
            shard.Velocity = new Vector3(random.NextSingle() * 20 - 10, -10 - random.NextSingle() * 50, random.NextSingle() * 20 - 10);
        }

        floor.Run(1);
        limits.AtMost(shards.Count(shard => shard.Position.y < 0), 0, "60 shards thrown at a mesh: number that went through");
        limits.Check();
    }

    /// <summary>Built like the blocks of a level: the origin at a corner, several colliders, some on children.</summary>
    [Fact]
    public void A_body_of_several_colliders_turns_about_its_centre_of_mass()
    {
        using var track = new Track();
        var hammer = new SceneObject("Hammer");
        var body = hammer.AddComponent<Rigidbody>();
        // Without drag, the spin of 2 given below lasts for the whole second.
        body.AngularDrag = 0;
        var handle = hammer.AddComponent<BoxCollider>();
        handle.Center = new Vector3(1.5f, 0, 0);
        handle.Size = new Vector3(3, 1, 1);
        var head = new SceneObject("Head", hammer.Transform);
        head.Transform.LocalPosition = new Vector3(3.5f, 0, 0);
        head.AddComponent<BoxCollider>().Size = new Vector3(1, 3, 1);
        // VelocityChange sets the spin without regard to mass and inertia, so the turn doesn't
        // depend on how these were computed.
        body.AddTorque(new Vector3(0, 0, 2), ForceMode.VelocityChange);

        // The handle and the head have the same volume, so the centre of mass lies halfway between their centres at 1.5 and 3.5.
        Vector3 Middle() => body.Position + body.Rotation * new Vector3(2.5f, 0, 0);
        track.Run(1);
        Assert.True(Vector3.Distance(Middle(), new Vector3(2.5f, 0, 0)) < 0.001f, $"middle at {Middle()}");
        // Guards against a body that doesn't turn at all. After 2 radians about a point 2.5 away,
        // the origin has moved by 2 * 2.5 * sin(1) = 4.2.
        Assert.True(Vector3.Distance(body.Position, Vector3.Zero) > 1);
        // The head is a child, and its distance from the origin shows that it moves with the body
        // as one rigid piece.
        Assert.True(Vector3.Distance(head.Transform.Position, body.Position) is > 3.499f and < 3.501f);
    }

    /// <summary>A label on a crate, a sign high above a crate, and a sheet by itself that has its origin at a corner.</summary>
    [Theory, InlineData(true, 0.6f), InlineData(true, 100), InlineData(false, 0)]
    public void Flat_parts_do_not_tip_a_crate_and_a_flat_body_falls_flat(bool onCrate, float height)
    {
        using var track = new Track();
        track.Blocks(-8, 8, -8, 8);
        var sheet = track.Mesh(TestMeshes.Grid(0, 4, 0, 1, 1, (x, z) => height + (x + z) * 0.3f), new Vector3(0, 0.5f, 0));

        // On a crate, a sheet weighs nothing.
        var body = onCrate ? track.Crate(new Vector3(0, 0.5f, 0), Vector3.One) : sheet.SceneObject.AddComponent<Rigidbody>();
        if (onCrate) sheet.Transform.SetParent(body.Transform);
        else body.SceneObject.AddComponent<ConstantForce>().Force = Track.Gravity;
        track.Run(3);

        var limits = new Limits();
        // The vertices are in the sheet's own space and have to be transformed first. The highest
        // corner starts at 0.5 + (4 + 1) * 0.3 = 2 and has to end up near the ground.
        var highest = sheet.Mesh!.Vertices.Max(corner => sheet.Transform.TransformPoint(corner).y);
        if (onCrate) limits.AtMost(Vector3.Distance(body.Position, new Vector3(0, 0.5f, 0)), 0.03, "the crate has left its place by");
        else limits.AtMost(highest, 0.1, "highest corner of the sheet");
        limits.AtMost(body.Velocity.Length, 0.3, "speed left after 3 s");
        limits.Check();
    }

    /// <summary>The rim's corners are rounded to two decimals, as in a model file with few digits.</summary>
    [Theory, InlineData(10, 10, 1), InlineData(20, 10, 1), InlineData(30, 70, 1), InlineData(10, 10, 8)]
    public void A_round_sheet_with_an_uneven_rim_falls_and_comes_to_rest(float tilt, float roll, float radius)
    {
        using var track = new Track();
        track.Box(new Vector3(0, -0.5f, 0), new Vector3(100, 1, 100));

        // The convex hull of a tube without length is a round sheet.
        var rim = TestMeshes.Tube(length: 0, radius, sides: 12);
        var rotation = Quaternion.Euler(tilt, 0, roll);
        // Rounding after the rotation moves the corners slightly out of their common plane, so the
        // sheet is almost flat, but not exactly.
        rim.Vertices = [.. rim.Vertices.Select(corner => Rounded(rotation * corner))];
        var body = track.Mesh(rim, new Vector3(0, radius, 0)).SceneObject.AddComponent<Rigidbody>();
        body.SceneObject.AddComponent<ConstantForce>().Force = Track.Gravity;
        var fastest = track.MaxDuring(4, () => body.Velocity.Length);

        // 1.5 times the speed of a free fall by the radius, √(2 · 50 · radius).
        var limits = new Limits();
        // √(2 * 50) is 10, and 1.5 times that is 15. A body flung away by a bad contact would
        // exceed this, even if it came to rest later.
        limits.AtMost(fastest, 15 * MathF.Sqrt(radius), "speed on the way");
        limits.AtMost(body.Velocity.Length, 0.3, "speed left after 4 s");
        limits.Check();

        static Vector3 Rounded(Vector3 position) => new(MathF.Round(position.x, 2), MathF.Round(position.y, 2), MathF.Round(position.z, 2));
    }

    [Fact]
    public void A_convex_mesh_can_be_a_body_and_ground_for_marbles()
    {
        using var track = new Track();
        track.Blocks(-3, 3, -3, 3);
        var cylinder = Engine.Graphics.MeshShapes.Cylinder;

        // Bodies have no gravity of their own.
        var drum = track.Mesh(cylinder, new Vector3(-1, 0.6f, 0)).SceneObject.AddComponent<Rigidbody>();
        drum.SceneObject.AddComponent<ConstantForce>().Force = Track.Gravity;
        // The pillar gets no body, so it stays where it is. Its top is at 1, and the ball above it
        // drops by 0.19.
        var pillar = track.Mesh(cylinder, new Vector3(1.5f, 0.5f, 0));
        pillar.Convex = true;
        var ball = track.Ball(new Vector3(1.5f, 1.6f, 0));
        track.Run(2);

        var limits = new Limits();
        limits.AtMost(MathF.Abs(drum.Position.y - 0.5f), 0.02, "a drum stands on the ground, off by");
        limits.AtMost(MathF.Abs(ball.Position.y - 1 - Track.Radius), 0.002, "a ball lies on a round pillar, off by");
        limits.Check();
    }

    [Fact]
    public void Frozen_axes_stay_and_without_collisions_a_body_falls_through_but_meets_rays()
    {
        using var track = new Track();
        track.Blocks(-3, 3, -3, 3);
        var ball = track.RollingBall(Vector3.Zero, new Vector3(3, 0, 3));
        // Turning about x is what rolls a ball along z, so both are frozen together. The
        // comparisons below are exact, because a frozen axis must not drift at all, not even by
        // rounding.
        ball.Constraints = BodyConstraints.FreezePositionZ | BodyConstraints.FreezeRotationX;
        var crate = track.Crate(new Vector3(0, 2, 2), Vector3.One);
        crate.Constraints = BodyConstraints.FreezeAll;
        var ghost = track.Ball(new Vector3(-2, 1, -2));
        ghost.DetectCollisions = false;
        track.Run(0.2f);

        Assert.Equal(0, ball.Position.z);
        Assert.InRange(ball.Position.x, 0.3f, 0.7f);
        Assert.Equal(new Vector3(0, 2, 2), crate.Position);
        // Falling for 0.2 s at 50 covers about 1 unit, which brings the centre near 0. A ball
        // stopped by the ground would stay at 0.41.
        Assert.True(ghost.Position.y < 0.1f);
        // The ghost's upper part still sticks out of the ground, so the ray reaches it before the
        // floor.
        Assert.True(Casts.Ray(ghost.Position + new Vector3(0, 5, 0), Vector3.Down, out var hit) && hit.Collider.Body == ghost);
    }

    /// <summary>Four crates and a head are joined one above the other, held, and then released.</summary>
    [Fact]
    public void A_jointed_figure_collapses_without_falling_apart()
    {
        using var track = new Track();
        track.Blocks(-4, 4, -4, 4);
        var limbs = Enumerable.Range(0, 4).Select(i => track.Crate(new Vector3(0, 1 + i * 0.5f, 0), new Vector3(0.2f, 0.5f, 0.2f)))
            .ToArray();

        // The top crate ends at 2.75.
        var head = track.Ball(new Vector3(0, 2.9f, 0));
        head.AngularDrag = 4;
        Rigidbody[] figure = [.. limbs, head];
        // Each body is joined to the one below it, which makes four joints for five bodies.
        for (var i = 0; i < 4; i++)
        {
            // In the body's own units: at the lower end of a crate, and 0.15 below the head's middle.
            var body = figure[i + 1];
            var joint = body.SceneObject.AddComponent<BallJoint>();
            joint.Connected = figure[i];
            joint.Anchor = new Vector3(0, body == head ? -0.15f / Track.Radius : -0.5f, 0);
        }

        // While held, the bodies must not give way to gravity or to their joints, so the head's
        // height is compared exactly.
        foreach (var limb in figure) limb.IsKinematic = true;
        track.Run(0.5f);
        Assert.Equal(2.9f, head.Position.y);

        foreach (var limb in figure) limb.IsKinematic = false;
        // The push makes the figure tip over; straight up, it might stay balanced.
        figure[4].Velocity = new Vector3(3, 0, 1);
        track.Run(5);
        var limits = new Limits();

        // Upright on the ground, it would be at 2.15.
        limits.AtMost(head.Position.y, 1.6, "the head has come down to");
        // Covers the joints between crates. The upper end of one and the lower end of the next are
        // the same point as long as the joint holds.
        for (var i = 0; i < 3; i++)
        {
            var end = limbs[i].Transform.TransformPoint(new Vector3(0, 0.5f, 0));
            var start = limbs[i + 1].Transform.TransformPoint(new Vector3(0, -0.5f, 0));
            limits.AtMost(Vector3.Distance(end, start), 0.03, $"joint {i} open by");

            // Bent by up to 66 degrees.
            limits.AtLeast(Vector3.Dot(limbs[i].Transform.Up, limbs[i + 1].Transform.Up), 0.4, $"joint {i}: cosine of its angle");
        }

        limits.AtMost(figure.Max(limb => limb.Velocity.Length), 0.6, "speed after 5 s, rocking on its round head");
        limits.Check();
    }

    /// <summary>
    /// The mass itself fits into a float, but the inertia of a box 100 wide, about 1e37 * 10000 /
    /// 12, is beyond the largest float of 3.4e38. The body has to be reported and then carry others
    /// like a floor.
    /// </summary>
    [Fact]
    public void A_body_with_an_impossible_mass_is_logged_and_acts_as_ground()
    {
        LoggedErrors.Expect("[Culprit]");
        using var heard = new LogRecorder();
        using var track = new Track();
        var culprit = track.Crate(new Vector3(0, -0.5f, 0), new Vector3(100, 1, 100));
        culprit.Name = "Culprit";
        culprit.Mass = 1e37f;
        var ball = track.RollingBall(Vector3.Zero, new Vector3(3, 0, 0));
        var crate = track.Crate(new Vector3(0, 2, 3), Vector3.One);
        track.Run(1);

        // A single entry after a whole second shows that the problem isn't logged again in each
        // step.
        Assert.Single(heard.Problems);
        Assert.Equal(3, ball.Position.x, 0.01f);
        Assert.Equal(0.5f, crate.Position.y, 0.02f);
    }

    [Fact]
    public void A_crate_with_an_invalid_velocity_does_not_stop_a_marble()
    {
        // The ball gets the invalid velocity through the contact.
        LoggedErrors.Expect("[Culprit]");
        LoggedErrors.Expect("[Ball]");
        using var heard = new LogRecorder();
        using var track = new Track();
        track.Blocks(-10, 10, -2, 2);
        var culprit = track.Crate(new Vector3(2, 0.5f, 0), Vector3.One);
        culprit.Name = "Culprit";
        var ball = track.RollingBall(Vector3.Zero, new Vector3(6, 0, 0));
        // The ball needs about 0.18 s to reach the crate's side at 1.5, so the two are in contact
        // by now.
        track.Run(0.3f);
        // Written to the solver's body directly, so the value appears in the middle of the
        // simulation.
        culprit.SolverBody!.Velocity = new Vector3(float.NaN, 0, 0);
        track.Run(0.1f);
        // A valid velocity has to be enough to bring the ball back. At -6, it gets well past -1
        // within the second.
        ball.Velocity = new Vector3(-6, 0, 0);
        track.Run(1);

        // One entry for each of the two bodies, without repeats.
        Assert.Equal(2, heard.Problems.Count);
        Assert.True(ball.Position.x < -1, $"ball at {ball.Position}");
    }

    /// <summary>
    /// The shard lies in the ball's way at 2. The ball has to pass at unchanged speed and the shard
    /// has to stay in place, yet still land on the ground at half its height.
    /// </summary>
    [Fact]
    public void Shards_collide_with_the_ground_but_not_with_marbles()
    {
        using var track = new Track();
        track.Blocks(-2, 8, -2, 2);
        var shard = track.Crate(new Vector3(2, 0.3f, 0), Vector3.One * 0.3f);
        shard.SceneObject.Layer = BuiltInLayers.Debris;
        var ball = track.RollingBall(Vector3.Zero, new Vector3(4, 0, 0));
        track.Run(1);
        Assert.Equal(4, ball.Velocity.x, 0.01f);
        Assert.Equal(0.15f, shard.Position.y, 0.02f);
        Assert.Equal(2, shard.Position.x, 0.02f);
    }

    [Fact]
    public void The_same_input_gives_exactly_the_same_positions()
    {
        // Builds everything afresh, so the two runs have no state in common. This includes the
        // random numbers: a generator shared by both would give the second run different forces.
        static Vector3[] Play()
        {
            using var track = new Track();
            track.Blocks(-10, 10, -10, 10);
            for (var i = -10; i < 10; i++) track.Box(new Vector3(i + 0.5f, 0.5f, 9.5f), Vector3.One);
            var crates = Enumerable.Range(0, 5).Select(i => track.Crate(new Vector3(3, 0.5f + i, 0), Vector3.One)).ToArray();
            var random = new Random(5);
            var balls = Enumerable.Range(0, 20)
                .Select(i => track.RollingBall(new Vector3(i % 5 * 1.1f, i / 10, i / 5 * 1.1f), Vector3.Zero)).ToArray();
            track.Run(6, () =>
            {
                // Each ball gets up to 30 along x and z. The numbers are drawn in the order of the
                // array, which is the same in both runs.
                foreach (var ball in balls) ball.AddForce(new Vector3(random.NextSingle() - 0.5f, 0, random.NextSingle() - 0.5f) * 60);
            });
            return [.. balls.Concat(crates).Select(body => body.Position)];
        }

        // Compares each position without a tolerance, so a difference in the last bit is enough to
        // fail.
        Assert.Equal(Play(), Play());
    }
}
