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
        public readonly Dictionary<ContactPhase, int> Touches = [], Visits = [];
        public readonly List<Collider> Others = [];
        public Action<Collision, ContactPhase>? OnTouch;
        public Action<Collider, ContactPhase>? OnVisit;

        public static Listener On(Component target) => target.SceneObject.AddComponent<Listener>();

        public string Counts(bool visits = false)
        {
            var counts = visits ? Visits : Touches;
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
    public void A_mesh_is_one_partner_however_many_triangles_are_touched()
    {
        using var track = new Track();
        var mesh = track.Mesh(TestMeshes.Grid(-2, 12, -2, 2, 0.25f));
        var ball = track.RollingBall(Vector3.Zero, new Vector3(8, 0, 0));
        var (byBall, byMesh) = (Listener.On(ball), Listener.On(mesh));
        var namesBall = true;
        var pointsToReceiver = true;
        byBall.OnTouch = (collision, phase) =>
        {
            if (phase == ContactPhase.Exit) return;
            pointsToReceiver &= collision.Contacts.Count == 1 && collision.Contacts[0].Normal.y > 0.999f;
        };
        byMesh.OnTouch = (collision, phase) =>
        {
            namesBall &= collision.Body == ball && collision.SceneObject == ball.SceneObject;
            if (phase != ContactPhase.Exit) pointsToReceiver &= collision.Contacts[0].Normal.y < -0.999f;
        };
        track.Run(2);

        Assert.Matches("^1 7[45] 1$", byBall.Counts());
        Assert.Equal(byBall.Counts(), byMesh.Counts());
        Assert.True(namesBall, "The mesh isn't told that the ball touches it.");
        Assert.True(pointsToReceiver, "The normals don't point to the receiver.");
    }

    [Fact]
    public void Hits_tell_the_velocity_before_them()
    {
        var limits = new Limits();
        using var track = new Track();
        track.Blocks(-2, 2, -2, 2);
        var ball = track.Ball(new Vector3(0.3f, 2 + Track.Radius, 0.3f));
        var landing = Vector3.Zero;
        Listener.On(ball).OnTouch = (collision, phase) => landing = phase == ContactPhase.Enter ? collision.RelativeVelocity : landing;
        track.Run(1);
        limits.AtMost(MathF.Abs(landing.y - 14.14f), 0.6, "fall of 2 units: told off +14.14 by");

        using var slide = new Track();
        slide.Mesh(TestMeshes.Grid(-2, 8, -2, 2, 0.5f, (x, _) => x > 5 ? (x - 5) * 20 : 0));
        var hardest = 0f;
        Listener.On(slide.RollingBall(Vector3.Zero, new Vector3(8, 0, 0))).OnTouch = (collision, phase) =>
        {
            var normal = Vector3.Zero;
            foreach (var contact in collision.Contacts) normal += contact.Normal / collision.Contacts.Count;
            if (phase == ContactPhase.Stay) hardest = MathF.Max(hardest, Vector3.Dot(normal, collision.RelativeVelocity));
        };
        slide.Run(1);
        limits.AtLeast(hardest, 3.5, "rolls at 8 against a wall of the mesh it rolls on: the stay message tells of a hit of");

        using var lane = new Track();
        lane.Blocks(-2, 12, -2, 2);
        var crate = lane.Crate(new Vector3(4, 0.5f, 0), Vector3.One);
        var roller = lane.RollingBall(Vector3.Zero, new Vector3(8, 0, 0));
        var (toBall, toCrate) = (0f, 0f);

        // Only the first message counts, because the two separate afterwards and touch again at a lower speed.
        Listener.On(roller).OnTouch = (collision, _) =>
            toBall = collision.Body == crate && toBall == 0 ? collision.RelativeVelocity.x : toBall;
        Listener.On(crate).OnTouch = (collision, _) =>
            toCrate = collision.Body == roller && toCrate == 0 ? collision.RelativeVelocity.x : toCrate;
        lane.Run(1);
        limits.AtMost(MathF.Abs(toBall + 8) + MathF.Abs(toCrate - 8), 0.2, "a ball at 8 hits a crate: told -8 and +8, off by");
        limits.Check();
    }

    [Fact]
    public void Volumes_tell_enter_once_stay_in_each_step_and_exit_once()
    {
        using var track = new Track();
        track.Blocks(-2, 12, -2, 2);
        var zone = track.Trigger(new Vector3(5, 1, 0), new Vector3(2, 2, 2));
        var ball = track.RollingBall(Vector3.Zero, new Vector3(4, 0, 0));
        var (byZone, byBall) = (Listener.On(zone), Listener.On(ball));
        var inside = 0;
        track.Run(2.5f, () => inside += MathF.Abs(ball.Position.x - 5) < 1 + Track.Radius - 0.03f ? 1 : 0);
        Assert.Matches("^1 [0-9]+ 1$", byZone.Counts(visits: true));
        Assert.InRange(byZone.Visits[ContactPhase.Stay], inside - 2, inside + 2);
        Assert.Equal(byZone.Counts(visits: true), byBall.Counts(visits: true));

        // What rests inside a volume keeps sending "stay" messages, even when it's asleep.
        var crate = track.Crate(new Vector3(5, 0.5f, 0), Vector3.One);
        var lift = track.Box(new Vector3(5, 1.6f, 0.5f), Vector3.One * 0.5f);
        lift.SceneObject.AddComponent<Rigidbody>().IsKinematic = true;
        ball.Position = new Vector3(5, Track.Radius, -0.96f);
        ball.Velocity = ball.AngularVelocity = Vector3.Zero;
        track.Run(5);
        byZone.Others.Clear();
        track.Run(Clock.StepLength);
        Assert.Equivalent(new object[] { ball.GetComponent<Collider>()!, crate.GetComponent<Collider>()!, lift }, byZone.Others);
    }

    [Fact]
    public void No_ball_at_100_slips_through_a_thin_volume()
    {
        using var track = new Track();
        var listener = Listener.On(track.Trigger(Vector3.Zero, new Vector3(0.05f, 4, 200)));
        for (var shot = 0; shot < 50; shot++)
            track.Ball(new Vector3(-5 - shot * 0.04f, 0, shot * 2 - 50), hasGravity: false).Velocity = new Vector3(100, 0, 0);
        track.Run(0.2f);
        Assert.Matches("^50 [0-9]+ 50$", listener.Counts(visits: true));
    }

    /// <summary>A saw: the body and its script on the root, the blade as a child.</summary>
    [Fact]
    public void The_object_of_the_body_hears_what_a_child_touches()
    {
        using var track = new Track();
        var saw = new SceneObject("Saw").AddComponent<Rigidbody>();
        saw.IsKinematic = true;
        var blade = track.Trigger(Vector3.Zero, Vector3.One);
        blade.Transform.SetParent(saw.Transform);
        var (byRoot, byBlade) = (Listener.On(saw), Listener.On(blade));
        var still = track.Box(new Vector3(0.6f, 0, 0), Vector3.One);
        var volume = track.Trigger(new Vector3(-0.6f, 0, 0), Vector3.One);
        var marker = track.Trigger(new Vector3(-0.6f, 0, 0), Vector3.One);
        var byMarker = Listener.On(marker);
        track.Run(Clock.StepLength);

        Assert.Equivalent(new Collider[] { still, still, volume, volume, marker, marker }, byRoot.Others);
        Assert.Equal(byRoot.Others, byBlade.Others);
        Assert.All(byMarker.Others, other => Assert.Same(blade, other));
    }

    [Fact]
    public void What_is_switched_off_gets_no_messages_and_sends_no_exit()
    {
        using var track = new Track();
        track.Blocks(-2, 2, -2, 2);
        var zone = Listener.On(track.Trigger(Vector3.Zero, new Vector3(4, 4, 4)));
        var balls = Enumerable.Range(0, 4).Select(i => track.RollingBall(new Vector3(i * 0.9f - 1.4f, 0, 0.4f), Vector3.Zero)).ToArray();
        var deaf = Listener.On(balls[3]);
        deaf.Enabled = false;
        track.Run(0.1f);
        Assert.Equal("4 20 0", zone.Counts(visits: true));
        Assert.Empty(deaf.Others);

        balls[0].SceneObject.Active = false;
        EngineObject.DestroyNow(balls[1].SceneObject);
        balls[2].DetectCollisions = false;
        track.Run(0.1f);
        Assert.Equal("4 25 0", zone.Counts(visits: true));

        balls[0].SceneObject.Active = true;
        balls[3].Position = new Vector3(30, 0, 0);
        track.Run(0.1f);
        Assert.Equal("5 30 1", zone.Counts(visits: true));
    }

    [Fact]
    public void Handlers_may_destroy_whatever_they_like()
    {
        using var track = new Track();
        track.Blocks(-2, 2, -2, 2);
        var balls = Enumerable.Range(0, 3).Select(i => track.RollingBall(new Vector3(i * 0.82f - 1, 0, 0.4f), Vector3.Zero)).ToArray();
        foreach (var ball in balls) Listener.On(ball).OnTouch = (_, _) => EngineObject.DestroyNow(ball.SceneObject);
        var zone = Listener.On(track.Trigger(new Vector3(5, 0, 0), Vector3.One));
        zone.OnVisit = (_, _) => EngineObject.DestroyNow(zone.SceneObject);
        var visitor = Listener.On(track.Ball(new Vector3(5, 0, 0)));
        track.Run(0.2f);
        Assert.All(balls, ball => Assert.False(ball.IsAlive));
        Assert.Equal("1 0 0", zone.Counts(visits: true));
        Assert.Empty(visitor.Others);
    }
}
