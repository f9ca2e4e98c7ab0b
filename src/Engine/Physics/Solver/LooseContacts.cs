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
    private const float SlidingSpeed = 0.1f;

    /// <summary>How far a touched edge must stand out of a known surface to count, as a fraction of half the thing's thickness.</summary>
    private const float HiddenEdge = 0.08f;

    /// <summary>The cosine of the angle up to which something lies on a triangle, not on its edge.</summary>
    private const float LyingOn = 0.7f;

    /// <summary>
    /// The limit for one inner step, counted in tests of one shape against another. A few hundred moving crates stay below it. Bodies that
    /// were put into each other may need far more: the last ones then touch nothing, and fall out of the heap.
    /// </summary>
    private const int MaxWork = 10_000;
    private const int ContactWork = 3;
    private const int NeighboursOfATest = 16;
    private const int MaxContactsPerSolid = 256;

    /// <summary>The library's key of a contact holds the touched side in these lowest bits, and the solid's id above them.</summary>
    private const int SideBits = 3;

    private readonly List<Solid> nearby = [];
    private readonly List<int> triangles = [];
    private readonly List<Contact> contacts = [];
    private readonly RigidBody stillGround = MakeStillGround(world);
    private int work;

    private struct Contact
    {
        public Solid Other;

        /// <summary>Towards the loose thing.</summary>
        public Vector3 Normal;

        /// <summary>Points on the other solid, and the matching points on the loose thing.</summary>
        public SixPoints OnOther, OnThing;
        public int Count;
    }

    [InlineArray(6)]
    private struct SixPoints
    {
        private Vector3 first;
    }

    /// <summary>All ground that does not move shares one body.</summary>
    private static RigidBody MakeStillGround(World world)
    {
        var body = world.CreateRigidBody();
        body.MotionType = MotionType.Static;
        return body;
    }

    private bool IsOverworked => work > MaxWork || contacts.Count >= MaxContactsPerSolid;

    /// <summary>Finds what all moving bodies touch, and hands these contacts to the library.</summary>
    public void RegisterAll()
    {
        work = 0;
        foreach (var body in bodies)
        {
            if (!body.Body.IsActive) continue;
            foreach (var part in body.Parts)
                if (part.Solid is { IsTrigger: false, Touchable: true }) RegisterContactsOf(body, part.Solid);
        }

        // The next crate may come many levels later. Until then, these lists would keep the present level in memory.
        nearby.Clear();
        contacts.Clear();
    }

    /// <summary>Finds what one part of a body touches, and hands it to the library.</summary>
    private void RegisterContactsOf(LooseBody body, Solid solid)
    {
        if (work > MaxWork) return;
        nearby.Clear();
        contacts.Clear();
        tree.Find(solid.ExactBox, nearby);
        work += nearby.Count / NeighboursOfATest;
        foreach (var other in nearby)
        {
            if (IsOverworked) break;
            if (ShouldCheck(body, solid, other)) FindContacts(solid, other);
        }

        foreach (ref readonly var contact in CollectionsMarshal.AsSpan(contacts))
            if (!IsHidden(contact, body)) HandToLibrary(body, solid, contact);
    }

    /// <summary>Whether two solids can touch, and it is this one's turn to look for the contact.</summary>
    private static bool ShouldCheck(LooseBody body, Solid solid, Solid other)
    {
        if (!other.Touchable || other.Body == body || solid.Ignores(other)) return false;
        if (other.Body is not LooseBody otherBody) return true;
        if (body.JointedTo.Contains(otherBody)) return false;

        // If two crates are awake, only one of them looks for their contact.
        return !otherBody.Body.IsActive || other.Id >= solid.Id;
    }

    /// <summary>Finds out whether a solid of a loose body touches another one, and where.</summary>
    private void FindContacts(Solid solid, Solid other)
    {
        work++;
        if (other.Shape is MeshShape mesh)
        {
            FindContactsWithMesh(solid, other, mesh);
            return;
        }

        var isTouching = NarrowPhase.MprEpa(other.Shape, solid.Shape, other.Orientation, solid.Orientation, other.Position, solid.Position,
            out var pointOnOther, out var pointOnThing, out var normal, out _);
        if (isTouching) KeepContact(other.Shape, solid, other, pointOnOther, pointOnThing, normal);
    }

    /// <summary>Finds where a body touches the triangles of a mesh.</summary>
    private void FindContactsWithMesh(Solid solid, Solid other, MeshShape mesh)
    {
        var position = other.ToLocal(solid.Position);
        var orientation = Quaternion.Conjugate(other.Orientation) * solid.Orientation;
        var box = solid.Shape.BoxAt(position, orientation);
        triangles.Clear();
        mesh.Find(box.Min, box.Max, triangles);
        work += triangles.Count / NeighboursOfATest;
        foreach (var index in triangles)
        {
            if (IsOverworked) break;
            work++;
            ref readonly var triangle = ref mesh[index];
            var support = new TriangleSupport(triangle);
            var isTouching = NarrowPhase.MprEpa(support, solid.Shape, other.Orientation, solid.Orientation, other.Position, solid.Position,
                out var pointOnOther, out var pointOnThing, out var normal, out _);
            if (!isTouching) continue;

            // Triangles are solid on one side only, so bodies from behind pass. Near an edge, the normal that was found leans towards the
            // adjoining triangle and would brake the body, so the triangle's own normal is used.
            var up = Vector3.Transform(triangle.Normal, other.Orientation);
            var lean = Vector3.Dot(normal, up);
            if (lean > 0) KeepContact(support, solid, other, pointOnOther, pointOnThing, lean > LyingOn ? up : normal);
        }
    }

    /// <summary>Finds up to six points at which two shapes touch, and keeps them as one contact.</summary>
    private void KeepContact<T>(in T otherShape, Solid solid, Solid other, JVector pointOnOther, JVector pointOnThing, JVector normal)
        where T : ISupportMappable
    {
        var points = new CollisionManifold();
        points.BuildManifold(otherShape, solid.Shape, other.Orientation, solid.Orientation, other.Position, solid.Position,
            pointOnOther, pointOnThing, normal);
        var contact = new Contact { Other = other, Normal = normal, Count = points.Count };
        for (var i = 0; i < points.Count; i++)
        {
            contact.OnOther[i] = points.ManifoldA[i];
            contact.OnThing[i] = points.ManifoldB[i];
        }

        contacts.Add(contact);
        work += ContactWork;
    }

    /// <summary>
    /// Whether the contact lies below the plane of another one, which means that it is on the edge of an adjoining block or triangle.
    /// </summary>
    private bool IsHidden(in Contact contact, LooseBody body)
    {
        var minHeight = HiddenEdge * body.HalfThickness;
        foreach (ref readonly var ground in CollectionsMarshal.AsSpan(contacts))
        {
            var facesSameWay = Vector3.Dot(ground.Normal, contact.Normal) > 0.9f;
            if (facesSameWay || ground.Other.Body != null) continue;
            var isSunkIn = HighestAbove(contact, ground) < minHeight;
            if (isSunkIn && HighestAbove(ground, contact) > minHeight) return true;
        }

        return false;
    }

    /// <summary>How far the points of one contact stand out of the plane of another.</summary>
    private static float HighestAbove(in Contact contact, in Contact plane)
    {
        var highest = float.NegativeInfinity;
        for (var i = 0; i < contact.Count; i++)
            highest = MathF.Max(highest, Vector3.Dot(contact.OnOther[i] - plane.OnOther[0], plane.Normal));
        return highest;
    }

    /// <summary>Registers a contact in the library, with its friction and bounce.</summary>
    private void HandToLibrary(LooseBody body, Solid solid, in Contact contact)
    {
        var other = contact.Other;
        var otherBody = BodyOf(other);
        if (other.Body is LooseBody { Body.IsActive: false } crate) crate.Wake();

        var position = contact.OnOther[0];
        var velocity = other.VelocityAt(position) - solid.VelocityAt(position);
        LogTouch(solid, other, position, contact.Normal, other.Velocity - body.Velocity);

        var otherKey = ((ulong)other.Id << SideBits) | (uint)SideOf(contact.Normal);
        var key = (ulong)solid.Id << SideBits;
        world.GetOrCreateArbiter(otherKey, key, otherBody, body.Body, out var arbiter);

        var grip = Grip.Between(solid.Surface, other.Surface);
        var closingSpeed = Vector3.Dot(velocity, contact.Normal);
        ref var data = ref arbiter.Handle.Data;

        // The library looks at the bounce only when the points are registered. A falling body is then already too deep, and too fast by up
        // to the speed that it gains in one step. If all of that speed counted, each bounce would be higher than the last.
        var acceleration = MathF.Max(AccelerationAlong(body, contact.Normal), AccelerationAlong(other.Body, contact.Normal));
        var speedOfOneStep = acceleration * PhysicsWorld.StepLength;
        data.Restitution = closingSpeed > speedOfOneStep ? grip.Bounce * (1 - speedOfOneStep / closingSpeed) : 0;
        for (var i = 0; i < contact.Count; i++) world.RegisterContact(arbiter, contact.OnOther[i], contact.OnThing[i], contact.Normal);

        // Set only after the points are registered, because those that the library knew already start with the
        // pressure that they had under the last friction.
        var slip = velocity - contact.Normal * closingSpeed;
        data.Friction = slip.Length() < SlidingSpeed ? grip.Static : grip.Dynamic;
    }

    private static float AccelerationAlong(MovingBody? body, Vector3 direction) =>
        body == null ? 0 : MathF.Abs(Vector3.Dot(body.Acceleration, direction));

    private void LogTouch(Solid solid, Solid other, Vector3 position, Vector3 normal, Vector3 velocity)
    {
        if (other.Body is Ball ball) ball.Touching = true;
        if (other.Body == null || solid.Id < other.Id) touches.Record(solid, other, position, normal, velocity);
        else touches.Record(other, solid, position, -normal, -velocity);
    }

    /// <summary>
    /// One pair may touch on several sides, like a floor and a wall of one mesh; each gets its own contact of four points.
    /// The sides are numbered from 0 to 5, two for each axis.
    /// </summary>
    private static int SideOf(Vector3 normal)
    {
        var size = Vector3.Abs(normal);
        var axis = size.Y >= size.X && size.Y >= size.Z ? 1 : size.X >= size.Z ? 0 : 2;
        return axis * 2 + (normal[axis] > 0 ? 1 : 0);
    }

    /// <summary>The library's body that stands for a solid. Made when something loose first touches the solid.</summary>
    private RigidBody BodyOf(Solid other)
    {
        switch (other.Body)
        {
            case LooseBody crate:
                return crate.Body;
            case Ball ball:
                ball.StandIn ??= MakeStandIn(ball);
                if (ball.StandIn.Mass != ball.Settings.Mass) SetMass(ball.StandIn, ball);
                return ball.StandIn;
        }

        if (other.Motion is not { } motion) return stillGround;
        if (motion.Anchor == null)
        {
            motion.Anchor = world.CreateRigidBody();
            motion.Anchor.MotionType = MotionType.Kinematic;
        }

        SetMotion(motion.Anchor, other.Position, other.Orientation, motion.Velocity, motion.AngularVelocity);
        return motion.Anchor;
    }

    /// <summary>Makes the body that represents a ball in the library.</summary>
    private RigidBody MakeStandIn(Ball ball)
    {
        var body = world.CreateRigidBody();
        body.AffectedByGravity = false;
        body.Damping = (0, 0);
        body.DeactivationTime = TimeSpan.MaxValue;
        SetMass(body, ball);
        SetMotion(body, ball.Position, ball.Orientation, ball.Linear, ball.Angular);
        return body;
    }

    private static void SetMass(RigidBody body, Ball ball) =>
        body.SetMassInertia(JSymmetricMatrix.CreateScale(new Vector3(Ball.InertiaFactor * ball.Settings.Mass * ball.Radius * ball.Radius)),
            ball.Settings.Mass);

    public static void SetMotion(RigidBody body, Vector3 position, Quaternion orientation, Vector3 velocity, Vector3 angularVelocity)
    {
        ref var data = ref body.Data;
        data.Position = position;
        data.Orientation = orientation;
        data.Velocity = velocity;
        data.AngularVelocity = angularVelocity;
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
            if ((int)(key.Key1 >> SideBits) == id || (int)(key.Key2 >> SideBits) == id) return arbiter;
        }

        return null;
    }
}
