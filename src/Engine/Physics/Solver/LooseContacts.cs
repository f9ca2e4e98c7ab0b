using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Jitter2;
using Jitter2.Collision;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Finds what crates and shards touch and hands it to the library, which solves it. Contacts with hidden edges are left out: a crate
/// that lies a hair deep in the floor would stop at the side of the next block.
/// </summary>
internal sealed class LooseContacts(World world, SolidIndex tree, TouchLog touches, List<LooseBody> bodies)
{
    /// <summary>Things that slide more slowly than this have static friction, faster ones dynamic friction.</summary>
    private const float Slipping = 0.1f;

    /// <summary>How far a touched edge must stand out of a known surface to count, as a fraction of the thing's thickness.</summary>
    private const float HiddenEdge = 0.08f;

    /// <summary>The cosine of the angle up to which something lies on a triangle, not on its edge.</summary>
    private const float Leaning = 0.7f;

    /// <summary>
    /// The limit for one inner step, counted in tests of one form against another. A few hundred moving crates stay below it. Bodies that
    /// were put into each other may need far more: the last ones then touch nothing, and fall out of the heap.
    /// </summary>
    private const int MostWork = 10_000;
    private const int ContactWork = 3;
    private const int NeighboursOfATest = 16;
    private const int MostContactsOfAThing = 256;

    private readonly List<Solid> near = [];
    private readonly List<int> triangles = [];
    private readonly List<Contact> found = [];
    private readonly RigidBody still = Still(world);
    private int work;

    private struct Contact
    {
        public Solid Other;

        /// <summary>Towards the loose thing.</summary>
        public Vector3 Normal;

        /// <summary>Points on the other solid, and the matching points on the loose thing.</summary>
        public Places OnOther, OnThing;
        public int Count;
    }

    [InlineArray(6)]
    private struct Places
    {
        private Vector3 first;
    }

    /// <summary>All ground that does not move shares one body.</summary>
    private static RigidBody Still(World world)
    {
        var body = world.CreateRigidBody();
        body.MotionType = MotionType.Static;
        return body;
    }

    private bool IsOverworked => work > MostWork || found.Count >= MostContactsOfAThing;

    public void Register()
    {
        work = 0;
        foreach (var body in bodies)
        {
            if (!body.Body.IsActive) continue;
            foreach (var part in body.Parts)
                if (part.Solid is { IsTrigger: false, Touchable: true }) Register(body, part.Solid);
        }

        // The next crate may come many levels later. Until then, these lists would keep the present level in memory.
        near.Clear();
        found.Clear();
    }

    private void Register(LooseBody body, Solid solid)
    {
        if (work > MostWork) return;
        near.Clear();
        found.Clear();
        tree.Find(solid.ExactBox, near);
        work += near.Count / NeighboursOfATest;
        foreach (var other in near)
        {
            if (IsOverworked) break;

            // If two crates are awake, only one of them looks for their contact.
            if (!other.Touchable || other.Body == body || solid.Ignores(other)
                || (other.Body is LooseBody limb && body.Tied.Contains(limb))) continue;
            if (other.Body is LooseBody { Body.IsActive: true } && other.Id < solid.Id) continue;
            Find(solid, other);
        }

        foreach (ref readonly var contact in CollectionsMarshal.AsSpan(found))
            if (!IsHidden(contact, body)) Add(body, solid, contact);
    }

    private void Find(Solid solid, Solid other)
    {
        work++;
        if (other.Form is not MeshForm mesh)
        {
            if (NarrowPhase.MprEpa(other.Form, solid.Form, other.Orientation, solid.Orientation, other.Position, solid.Position, out var a,
                out var b, out var normal, out _))
                Keep(other.Form, solid, other, a, b, normal);
            return;
        }

        var place = other.ToOwn(solid.Position);
        var turn = Quaternion.Conjugate(other.Orientation) * solid.Orientation;
        var box = solid.Form.BoxAt(place, turn);
        triangles.Clear();
        mesh.Find(box.Min, box.Max, triangles);
        work += triangles.Count / NeighboursOfATest;
        foreach (var number in triangles)
        {
            if (IsOverworked) break;
            work++;
            ref readonly var triangle = ref mesh[number];
            var support = new TriangleSupport(triangle);
            if (!NarrowPhase.MprEpa(support, solid.Form, other.Orientation, solid.Orientation, other.Position, solid.Position, out var a,
                out var b, out var normal, out _)) continue;

            // Triangles are solid on one side only, so bodies from behind pass. Near an edge, the normal that was found leans towards the
            // adjoining triangle and would brake the body, so the triangle's own normal is used.
            var up = Vector3.Transform(triangle.Normal, other.Orientation);
            var lean = Vector3.Dot(normal, up);
            if (lean > 0) Keep(support, solid, other, a, b, lean > Leaning ? up : normal);
        }
    }

    private void Keep<T>(in T form, Solid solid, Solid other, JVector a, JVector b, JVector normal) where T : ISupportMappable
    {
        var points = new CollisionManifold();
        points.BuildManifold(form, solid.Form, other.Orientation, solid.Orientation, other.Position, solid.Position, a, b, normal);
        var contact = new Contact { Other = other, Normal = normal, Count = points.Count };
        for (var i = 0; i < points.Count; i++)
        {
            contact.OnOther[i] = points.ManifoldA[i];
            contact.OnThing[i] = points.ManifoldB[i];
        }

        found.Add(contact);
        work += ContactWork;
    }

    /// <summary>
    /// Whether the contact lies below the plane of another one, which means that it is on the edge of an adjoining block or triangle.
    /// </summary>
    private bool IsHidden(in Contact contact, LooseBody body)
    {
        foreach (ref readonly var other in CollectionsMarshal.AsSpan(found))
        {
            if (Vector3.Dot(other.Normal, contact.Normal) > 0.9f || other.Other.Body != null) continue;
            if (Highest(contact, other) < HiddenEdge * body.Thickness && Highest(other, contact) > HiddenEdge * body.Thickness) return true;
        }

        return false;
    }

    /// <summary>How far the points of one contact stand out of the plane of another.</summary>
    private static float Highest(in Contact contact, in Contact plane)
    {
        var highest = float.NegativeInfinity;
        for (var i = 0; i < contact.Count; i++)
            highest = MathF.Max(highest, Vector3.Dot(contact.OnOther[i] - plane.OnOther[0], plane.Normal));
        return highest;
    }

    private void Add(LooseBody body, Solid solid, in Contact contact)
    {
        var other = contact.Other;
        var stand = StandIn(other);
        if (other.Body is LooseBody { Body.IsActive: false } crate) crate.Wake();

        var place = contact.OnOther[0];
        var velocity = other.VelocityAt(place) - solid.VelocityAt(place);
        Note(solid, other, place, contact.Normal, other.Velocity - body.Velocity);

        var key = (ulong)other.Id << 3 | (uint)SideOf(contact.Normal);
        world.GetOrCreateArbiter(key, (ulong)solid.Id << 3, stand, body.Body, out var arbiter);

        var grip = Grip.Between(solid.Surface, other.Surface);
        var closing = Vector3.Dot(velocity, contact.Normal);
        ref var data = ref arbiter.Handle.Data;

        // The library looks at the bounce only when the points are registered. A falling body is then already too deep, and too fast by up
        // to one step's pull. If all of that speed counted, each bounce would be higher than the last.
        var excess = MathF.Max(PullAlong(body, contact.Normal), PullAlong(other.Body, contact.Normal)) * PhysicsWorld.StepLength;
        data.Restitution = closing > excess ? grip.Bounce * (1 - excess / closing) : 0;
        for (var i = 0; i < contact.Count; i++) world.RegisterContact(arbiter, contact.OnOther[i], contact.OnThing[i], contact.Normal);

        // Set only after the points are registered, because those that the library knew already start with the
        // pressure that they had under the last friction.
        var slip = velocity - contact.Normal * closing;
        data.Friction = slip.Length() < Slipping ? grip.Static : grip.Dynamic;
    }

    private static float PullAlong(MovingBody? body, Vector3 way) => body == null ? 0 : MathF.Abs(Vector3.Dot(body.Pull, way));

    private void Note(Solid solid, Solid other, Vector3 place, Vector3 normal, Vector3 velocity)
    {
        if (other.Body is Ball ball) ball.Touching = true;
        if (other.Body == null || solid.Id < other.Id) touches.Note(solid, other, place, normal, velocity);
        else touches.Note(other, solid, place, -normal, -velocity);
    }

    /// <summary>
    /// One pair may touch on several sides, like a floor and a wall of one mesh; each gets its own contact of four points.
    /// </summary>
    private static int SideOf(Vector3 normal)
    {
        var size = Vector3.Abs(normal);
        var axis = size.Y >= size.X && size.Y >= size.Z ? 1 : size.X >= size.Z ? 0 : 2;
        return axis * 2 + (normal[axis] > 0 ? 1 : 0);
    }

    private RigidBody StandIn(Solid other)
    {
        switch (other.Body)
        {
            case LooseBody crate:
                return crate.Body;
            case Ball ball:
                ball.StandIn ??= StandIn(ball);
                if (ball.StandIn.Mass != ball.Settings.Mass) Weigh(ball.StandIn, ball);
                return ball.StandIn;
        }

        if (other.Motion is not { } motion) return still;
        if (motion.Anchor == null)
        {
            motion.Anchor = world.CreateRigidBody();
            motion.Anchor.MotionType = MotionType.Kinematic;
        }

        SetMotion(motion.Anchor, other.Position, other.Orientation, motion.Velocity, motion.AngularVelocity);
        return motion.Anchor;
    }

    private RigidBody StandIn(Ball ball)
    {
        var body = world.CreateRigidBody();
        body.AffectedByGravity = false;
        body.Damping = (0, 0);
        body.DeactivationTime = TimeSpan.MaxValue;
        Weigh(body, ball);
        SetMotion(body, ball.Position, ball.Orientation, ball.Linear, ball.Angular);
        return body;
    }

    private static void Weigh(RigidBody body, Ball ball) =>
        body.SetMassInertia(JSymmetricMatrix.CreateScale(new Vector3(0.4f * ball.Settings.Mass * ball.Radius * ball.Radius)),
            ball.Settings.Mass);

    public static void SetMotion(RigidBody body, Vector3 position, Quaternion turn, Vector3 velocity, Vector3 spin)
    {
        ref var data = ref body.Data;
        data.Position = position;
        data.Orientation = turn;
        data.Velocity = velocity;
        data.AngularVelocity = spin;
    }

    /// <summary>
    /// Removes the contacts of crates and shards with a solid that is gone, has changed or has jumped elsewhere, and wakes them.
    /// </summary>
    public void Forget(Solid solid)
    {
        foreach (var body in bodies)
        {
            while (Find(body, solid.Id) is { } arbiter)
            {
                world.Remove(arbiter);
                body.Wake();
            }
        }
    }

    private static Arbiter? Find(LooseBody body, int id)
    {
        foreach (var arbiter in body.Body.Contacts)
        {
            var key = arbiter.Handle.Data.Key;
            if ((int)(key.Key1 >> 3) == id || (int)(key.Key2 >> 3) == id) return arbiter;
        }

        return null;
    }
}
