/*
 * Checks which enter, stay and exit messages components get for collisions and triggers, and what
 * these say about the other object, the normals and the velocity. A Listener is attached to a body
 * or collider, counts each message by phase and then runs an optional hook, through which a test
 * inspects the collision or destroys objects. The tests run a Track for a known number of steps
 * and compare the counts, usually as text in the order enter, stay, exit. Enter and the first stay
 * come in the same step.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Physics;

/// <summary>Components are told what their colliders touch and what is in their volumes.</summary>
public class MessageTests
{
    /// <summary>Records the messages that it gets, and can react to them.</summary>
    private sealed class Listener : Component
    {
        /// <summary>
        /// Collisions and triggers are counted apart, but both add to Others. A phase without
        /// messages has no entry, so it must be read with a default unless one is certain to exist.
        /// </summary>
        public readonly Dictionary<ContactPhase, int> Touches = [], Visits = [];
        public readonly List<Collider> Others = [];
        public Action<Collision, ContactPhase>? OnTouch;
        public Action<Collider, ContactPhase>? OnVisit;

        /// <summary>
        /// Adds a new listener on each call, so a test keeps the result instead of asking again.
        /// </summary>
        public static Listener On(Component target) => target.SceneObject.AddComponent<Listener>();

        /// <summary>The numbers of enter, stay and exit messages, such as "1 20 0".</summary>
        public string CountMessages(bool ofTrigger = false)
        {
            var counts = ofTrigger ? Visits : Touches;
            // Goes through the phases of the enum rather than the dictionary's keys, so that a
            // phase without messages shows as 0.
            return string.Join(" ", Enum.GetValues<ContactPhase>().Select(phase => counts.GetValueOrDefault(phase)));
        }

        protected override void OnCollisionEnter(Collision collision) => Touch(collision, ContactPhase.Enter);
        protected override void OnCollisionStay(Collision collision) => Touch(collision, ContactPhase.Stay);
        protected override void OnCollisionExit(Collision collision) => Touch(collision, ContactPhase.Exit);
        protected override void OnTriggerEnter(Collider other) => Visit(other, ContactPhase.Enter);
        protected override void OnTriggerStay(Collider other) => Visit(other, ContactPhase.Stay);
        protected override void OnTriggerExit(Collider other) => Visit(other, ContactPhase.Exit);

        private void Touch(Collision collision, ContactPhase phase)
        {
            Touches[phase] = Touches.GetValueOrDefault(phase) + 1;
            Others.Add(collision.Collider);
            // The hook runs last because it may destroy this very object. The message is then
            // already counted.
            OnTouch?.Invoke(collision, phase);
        }

        private void Visit(Collider other, ContactPhase phase)
        {
            Visits[phase] = Visits.GetValueOrDefault(phase) + 1;
            Others.Add(other);
            OnVisit?.Invoke(other, phase);
        }
    }

    [Fact]
    public void Touching_several_triangles_counts_as_one_contact_with_the_right_normal()
    {
        using var track = new Track();
        var mesh = track.Mesh(TestMeshes.Grid(-2, 12, -2, 2, 0.25f));
        var ball = track.RollingBall(Vector3.Zero, new Vector3(8, 0, 0));
        var (byBall, byMesh) = (Listener.On(ball), Listener.On(mesh));
        // The flags are combined with &=, so one wrong message during the run stays visible in the
        // checks after it.
        var namesBall = true;
        var pointsToReceiver = true;
        byBall.OnTouch = (collision, phase) =>
        {
            // By the exit, the touch is over, so just the enter and stay messages are checked for
            // a normal.
            if (phase == ContactPhase.Exit) return;
            pointsToReceiver &= collision.Contacts.Count == 1 && collision.Contacts[0].Normal.y > 0.999f;
        };
        byMesh.OnTouch = (collision, phase) =>
        {
            namesBall &= collision.Body == ball && collision.SceneObject == ball.SceneObject;
            // The same contact seen from the mesh has the opposite normal: up for the ball, down
            // for the mesh.
            if (phase != ContactPhase.Exit) pointsToReceiver &= collision.Contacts[0].Normal.y < -0.999f;
        };
        track.Run(2);

        // Enter, stay and exit: the ball leaves the mesh after 12 / 8 = 1.5 s or 75 steps.
        Assert.Matches("^1 7[45] 1$", byBall.CountMessages());
        // Both sides of a contact must get the same number of messages in each phase.
        Assert.Equal(byBall.CountMessages(), byMesh.CountMessages());
        Assert.True(namesBall, "The mesh isn't told that the ball touches it.");
        Assert.True(pointsToReceiver, "The normals don't point to the receiver.");
    }

    [Fact]
    public void Collisions_report_the_velocity_before_the_hit()
    {
        // After a fall of 2, the speed is √(2 · 50 · 2) = 14.14.
        var limits = new Limits();
        using var track = new Track();
        track.Blocks(-2, 2, -2, 2);
        var ball = track.Ball(new Vector3(0.3f, 2 + Track.Radius, 0.3f));
        var landing = Vector3.Zero;
        Listener.On(ball).OnTouch = (collision, phase) =>
        {
            // The value is the other side's velocity minus the receiver's: a ball that falls at
            // -14.14 onto still ground gets +14.14.
            if (phase == ContactPhase.Enter) landing = collision.RelativeVelocity;
        };
        track.Run(1);
        // In steps, the fall speed grows by 50 · 0.02 = 1 at a time, so an exact match can't be
        // expected.
        limits.AtMost(MathF.Abs(landing.y - 14.14f), 0.6, "fall of 2 units: reported speed off 14.14 by");

        // The ball always touches the mesh, so its steep part causes no enter message.
        using var slide = new Track();
        // Flat up to x = 5, then rising by 20 per unit, which is almost a wall.
        slide.Mesh(TestMeshes.Grid(-2, 8, -2, 2, 0.5f, (x, _) => x > 5 ? (x - 5) * 20 : 0));
        var hardest = 0f;
        Listener.On(slide.RollingBall(Vector3.Zero, new Vector3(8, 0, 0))).OnTouch = (collision, phase) =>
        {
            // The mean normal of floor and steep part shows half of the speed.
            var normal = Vector3.Zero;
            foreach (var contact in collision.Contacts) normal += contact.Normal / collision.Contacts.Count;
            // The normals of the floor, about (0, 1), and of the steep part, about (-1, 0), have a
            // mean of (-0.5, 0.5). With a relative velocity of (-8, 0), this gives 4, so 3.5
            // leaves some room.
            if (phase == ContactPhase.Stay) hardest = MathF.Max(hardest, Vector3.Dot(normal, collision.RelativeVelocity));
        };
        slide.Run(1);
        limits.AtLeast(hardest, 3.5, "rolls at 8 against a steep part of its mesh: hardest hit that was reported");

        using var lane = new Track();
        lane.Blocks(-2, 12, -2, 2);
        var crate = lane.Crate(new Vector3(4, 0.5f, 0), Vector3.One);
        var roller = lane.RollingBall(Vector3.Zero, new Vector3(8, 0, 0));
        var (toBall, toCrate) = (0f, 0f);

        // Only the first message counts, because the two separate afterwards and touch again at a lower speed.
        Listener.On(roller).OnTouch = (collision, _) =>
        {
            // A 0 means that nothing has been reported yet. The body is compared because the ball
            // touches the floor as well.
            if (collision.Body == crate && toBall == 0) toBall = collision.RelativeVelocity.x;
        };
        Listener.On(crate).OnTouch = (collision, _) =>
        {
            if (collision.Body == roller && toCrate == 0) toCrate = collision.RelativeVelocity.x;
        };
        lane.Run(1);
        // Each side sees the other's velocity relative to its own: the ball sees 0 - 8 = -8, the
        // crate 8 - 0 = 8. The errors are added so that one can't cancel the other.
        limits.AtMost(MathF.Abs(toBall + 8) + MathF.Abs(toCrate - 8), 0.2, "a ball at 8 hits a crate: reports off -8 and +8 by");
        limits.Check();
    }

    [Fact]
    public void A_trigger_reports_enter_once_stay_in_each_step_and_exit_once()
    {
        using var track = new Track();
        track.Blocks(-2, 12, -2, 2);
        var zone = track.Trigger(new Vector3(5, 1, 0), new Vector3(2, 2, 2));
        var ball = track.RollingBall(Vector3.Zero, new Vector3(4, 0, 0));
        var (byZone, byBall) = (Listener.On(zone), Listener.On(ball));
        var stepsInside = 0;
        // At a speed of 4, the ball reaches the zone's centre after 1.25 s and is at about 10 by
        // the end, well outside, so the exit falls within the run.
        track.Run(2.5f, () =>
        {
            // The zone is 2 wide.
            var isInside = MathF.Abs(ball.Position.x - 5) < 1 + Track.Radius - 0.03f;
            // Counts by geometry how long the ball overlaps the zone. The stay messages may differ
            // by two steps, since the edges of the overlap fall between steps.
            if (isInside) stepsInside++;
        });
        Assert.Matches("^1 [0-9]+ 1$", byZone.CountMessages(ofTrigger: true));
        Assert.InRange(byZone.Visits[ContactPhase.Stay], stepsInside - 2, stepsInside + 2);
        Assert.Equal(byZone.CountMessages(ofTrigger: true), byBall.CountMessages(ofTrigger: true));

        // What rests inside a volume keeps sending "stay" messages, even when it's asleep.
        // The three don't touch: the lift is above the crate, the ball beside it.
        var crate = track.Crate(new Vector3(5, 0.5f, 0), Vector3.One);
        var lift = track.Box(new Vector3(5, 1.6f, 0.5f), Vector3.One * 0.5f);
        lift.SceneObject.AddComponent<Rigidbody>().IsKinematic = true;
        ball.Position = new Vector3(5, Track.Radius, -0.96f);
        ball.Velocity = ball.AngularVelocity = Vector3.Zero;
        track.Run(5);
        // Clearing the list leaves the messages of just one more step, in which each of the three
        // must be reported exactly once, in any order.
        byZone.Others.Clear();
        track.Step();
        Assert.Equivalent(new object[] { ball.GetComponent<Collider>()!, crate.GetComponent<Collider>()!, lift }, byZone.Others);
    }

    [Fact]
    public void A_thin_trigger_notices_every_ball_even_at_a_speed_of_100()
    {
        using var track = new Track();
        var listener = Listener.On(track.Trigger(Vector3.Zero, new Vector3(0.05f, 4, 200)));
        // A ball moves 100 · 0.02 = 2 in a step, 40 times the trigger's thickness. The starts are
        // 0.04 apart and 50 · 0.04 = 2, so together the shots meet the trigger at evenly spread
        // moments of a step. A check of positions at the end of steps would miss most of them.
        for (var shot = 0; shot < 50; shot++)
            track.Ball(new Vector3(-5 - shot * 0.04f, 0, shot * 2 - 50), hasGravity: false).Velocity = new Vector3(100, 0, 0);
        track.Run(0.2f);
        Assert.Matches("^50 [0-9]+ 50$", listener.CountMessages(ofTrigger: true));
    }

    /// <summary>A saw: the body and its script on the root, the blade as a child.</summary>
    [Fact]
    public void A_body_is_notified_of_what_its_child_colliders_touch()
    {
        using var track = new Track();
        var saw = new SceneObject("Saw").AddComponent<Rigidbody>();
        saw.IsKinematic = true;
        var blade = track.Trigger(Vector3.Zero, Vector3.One);
        // The blade has no body of its own and becomes part of the saw's. Its touches must
        // therefore reach the root as well as the blade.
        blade.Transform.SetParent(saw.Transform);
        var (byRoot, byBlade) = (Listener.On(saw), Listener.On(blade));
        var still = track.Box(new Vector3(0.6f, 0, 0), Vector3.One);
        var volume = track.Trigger(new Vector3(-0.6f, 0, 0), Vector3.One);

        // The marker isn't told of the volume.
        var marker = track.Trigger(new Vector3(-0.6f, 0, 0), Vector3.One);
        var byMarker = Listener.On(marker);
        track.Step();

        // Each causes an enter and a stay message.
        Assert.Equivalent(new Collider[] { still, still, volume, volume, marker, marker }, byRoot.Others);
        // The root and the blade must get the same messages in the same order.
        Assert.Equal(byRoot.Others, byBlade.Others);
        // The marker is given the collider that it met, not the root that carries the body.
        Assert.All(byMarker.Others, other => Assert.Same(blade, other));
    }

    [Fact]
    public void Disabled_listeners_get_no_messages_and_removed_balls_send_no_exit()
    {
        using var track = new Track();
        track.Blocks(-2, 2, -2, 2);
        var zone = Listener.On(track.Trigger(Vector3.Zero, new Vector3(4, 4, 4)));
        var balls = Enumerable.Range(0, 4).Select(i => track.RollingBall(new Vector3(i * 0.9f - 1.4f, 0, 0.4f), Vector3.Zero)).ToArray();
        var deaf = Listener.On(balls[3]);
        // This silences the listener, not its ball, which still counts as a visitor of the zone.
        deaf.Enabled = false;

        // Four balls enter, and stay for five steps.
        track.Run(0.1f);
        Assert.Equal("4 20 0", zone.CountMessages(ofTrigger: true));
        Assert.Empty(deaf.Others);

        // Only the last ball stays.
        balls[0].SceneObject.Active = false;
        EngineObject.DestroyNow(balls[1].SceneObject);
        // Three ways to take a ball out: deactivate it, destroy it or turn off its collisions.
        // None may send an exit. The remaining ball adds 5 stays, from 20 to 25.
        balls[2].DetectCollisions = false;
        track.Run(0.1f);
        Assert.Equal("4 25 0", zone.CountMessages(ofTrigger: true));

        // The first ball enters again, and the last one leaves.
        balls[0].SceneObject.Active = true;
        // A ball that is moved away does send an exit, unlike the removed ones. The first ball
        // adds one enter and 5 stays, which gives "5 30 1".
        balls[3].Position = new Vector3(30, 0, 0);
        track.Run(0.1f);
        Assert.Equal("5 30 1", zone.CountMessages(ofTrigger: true));
    }

    [Fact]
    public void Handlers_may_destroy_the_objects_that_have_met()
    {
        using var track = new Track();
        track.Blocks(-2, 2, -2, 2);

        // The balls are 0.82 wide, so they touch.
        var balls = Enumerable.Range(0, 3).Select(i => track.RollingBall(new Vector3(i * 0.82f - 1, 0, 0.4f), Vector3.Zero)).ToArray();
        // The middle ball touches both neighbours and each ball the floor, so a handler can
        // destroy a ball while other messages about it are still due.
        foreach (var ball in balls) Listener.On(ball).OnTouch = (_, _) => EngineObject.DestroyNow(ball.SceneObject);
        var zone = Listener.On(track.Trigger(new Vector3(5, 0, 0), Vector3.One));
        // The zone removes itself during its first enter message, so not even the stay of the same
        // step may follow.
        zone.OnVisit = (_, _) => EngineObject.DestroyNow(zone.SceneObject);
        var visitor = Listener.On(track.Ball(new Vector3(5, 0, 0)));
        track.Run(0.2f);

        // The trigger is destroyed before the visitor gets a message.
        Assert.All(balls, ball => Assert.False(ball.IsAlive));
        Assert.Equal("1 0 0", zone.CountMessages(ofTrigger: true));
        Assert.Empty(visitor.Others);
    }
}
