using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Jitter2;
using Jitter2.Collision;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Finds the contacts of loose bodies and registers them in Jitter, which solves them. Internal edges between adjoining blocks are left
/// out: a body slightly below the surface of the floor would get stuck at the side of the next block.
/// </summary>
internal sealed class LooseContacts(World world, SolidIndex tree, TouchLog touches, List<LooseBody> bodies)
{
    /// <summary>Below this speed, static friction applies, above it dynamic friction.</summary>
    private const float SlidingSpeed = 0.1f;

    /// <summary>Edges that stand out of a surface by less than this are ignored. A fraction of the body's half thickness.</summary>
    private const float MaxIgnoredEdgeHeight = 0.08f;

    /// <summary>Cosine of the largest angle between the contact normal and a triangle's normal if a body lies on the triangle.</summary>
    private const float MinFaceCosine = 0.7f;

    /// <summary>Cosine of the angle between two normals below which the contacts are on the same side of an object.</summary>
    private const float SameSideCosine = 0.9f;

    /// <summary>
    /// Budget for one substep, in shape-against-shape tests. A few hundred moving bodies stay below it. If hundreds spawn inside each
    /// other, the last ones get no contacts and fall out of the heap.
    /// </summary>
    private const int MaxWork = 10_000;

    /// <summary>Creating a contact takes as long as this many tests.</summary>
    private const int WorkPerContact = 3;

    /// <summary>Finding this many solids or triangles in a search tree takes as long as one test.</summary>
    private const int SearchResultsPerWork = 16;

    private const int MaxContactsPerSolid = 256;

    /// <summary>
    /// Jitter identifies a contact by two keys, one for each solid. A key is the solid's id, shifted by this many bits to make room for the
    /// touched side.
    /// </summary>
    private const int SideBits = 3;

    private readonly List<Solid> nearby = [];
    private readonly List<int> triangles = [];
    private readonly List<Contact> contacts = [];

    /// <summary>Represents all ground that has never moved.</summary>
    private readonly RigidBody staticGround = CreateStaticGround(world);

    /// <summary>Number of tests in the current substep. Includes other work, converted to tests. See <see cref="MaxWork"/>.</summary>
    private int work;

    private struct Contact
    {
        public Solid Other;

        /// <summary>Points from the other solid towards the loose body.</summary>
        public Vector3 Normal;

        /// <summary>Contact points on the other solid, and the matching points on the loose body.</summary>
        public SixPoints OnOther, OnBody;
        public int Count;
    }

    [InlineArray(6)]
    private struct SixPoints
    {
        private Vector3 first;
    }

    private static RigidBody CreateStaticGround(World world)
    {
        var body = world.CreateRigidBody();
        body.MotionType = MotionType.Static;
        return body;
    }

    private bool IsBudgetUsedUp => work > MaxWork || contacts.Count >= MaxContactsPerSolid;

    /// <summary>Finds the contacts of all bodies that are awake, and passes them on to Jitter.</summary>
    public void RegisterAll()
    {
        work = 0;
        foreach (var body in bodies)
        {
            if (!body.IsAwake) continue;
            foreach (var part in body.Parts)
                if (part.Solid is { IsTrigger: false, Touchable: true }) RegisterContactsOf(body, part.Solid);
        }

        // Don't keep the solids of this level in memory. The next level may have no loose bodies, so nothing would clear the lists.
        nearby.Clear();
        contacts.Clear();
    }

    /// <summary>Finds the contacts of one part of a body, and passes them on to Jitter.</summary>
    private void RegisterContactsOf(LooseBody body, Solid solid)
    {
        nearby.Clear();
        contacts.Clear();
        if (IsBudgetUsedUp) return;
        tree.Find(solid.ExactBox, nearby);
        work += nearby.Count / SearchResultsPerWork;
        foreach (var other in nearby)
        {
            if (IsBudgetUsedUp) break;
            if (ShouldCheck(body, solid, other)) FindContacts(solid, other);
        }

        foreach (ref readonly var contact in CollectionsMarshal.AsSpan(contacts))
            if (!IsInternalEdge(contact, body)) RegisterInJitter(body, solid, contact);
    }

    /// <summary>Whether the body has to look for contacts between its own solid and the other one.</summary>
    private static bool ShouldCheck(LooseBody body, Solid solid, Solid other)
    {
        if (!other.Touchable || other.Body == body || solid.Ignores(other)) return false;
        if (other.Body is not LooseBody otherBody) return true;
        if (body.JointedTo.Contains(otherBody)) return false;

        // If both bodies are awake, the solid with the lower id handles the pair.
        return !otherBody.IsAwake || other.Id >= solid.Id;
    }

    /// <summary>Adds the contacts between a solid of a loose body and another solid.</summary>
    private void FindContacts(Solid solid, Solid other)
    {
        work++;
        if (other.Shape is MeshShape mesh)
        {
            FindContactsWithMesh(solid, other, mesh);
            return;
        }

        var isTouching = NarrowPhase.MprEpa(other.Shape, solid.Shape, other.Orientation, solid.Orientation, other.Position, solid.Position,
            out var pointOnOther, out var pointOnBody, out var normal, out _);
        if (isTouching) AddContact(other.Shape, solid, other, pointOnOther, pointOnBody, normal);
    }

    private void FindContactsWithMesh(Solid solid, Solid other, MeshShape mesh)
    {
        var position = other.ToLocal(solid.Position);
        var orientation = Quaternion.Conjugate(other.Orientation) * solid.Orientation;
        var box = solid.Shape.BoxAt(position, orientation);
        triangles.Clear();
        mesh.Find(box.Min, box.Max, triangles);
        work += triangles.Count / SearchResultsPerWork;
        foreach (var index in triangles)
        {
            if (IsBudgetUsedUp) break;
            work++;
            ref readonly var triangle = ref mesh[index];
            var support = new TriangleSupport(triangle);
            var isTouching = NarrowPhase.MprEpa(support, solid.Shape, other.Orientation, solid.Orientation, other.Position, solid.Position,
                out var pointOnOther, out var pointOnBody, out var normal, out _);
            if (!isTouching) continue;

            // Triangles are one-sided: bodies pass through them from behind.
            var triangleNormal = Vector3.Transform(triangle.Normal, other.Orientation);
            var cosine = Vector3.Dot(normal, triangleNormal);
            var isInFront = cosine > 0;
            if (!isInFront) continue;

            // Near an edge, the normal that was found is tilted and would slow down a body that slides over the triangle.
            var isOnFace = cosine > MinFaceCosine;
            AddContact(support, solid, other, pointOnOther, pointOnBody, isOnFace ? triangleNormal : normal);
        }
    }

    /// <summary>Finds up to six points at which two shapes touch, and adds them as one contact.</summary>
    private void AddContact<T>(in T otherShape, Solid solid, Solid other, JVector pointOnOther, JVector pointOnBody, JVector normal)
        where T : ISupportMappable
    {
        var points = new CollisionManifold();
        points.BuildManifold(otherShape, solid.Shape, other.Orientation, solid.Orientation, other.Position, solid.Position,
            pointOnOther, pointOnBody, normal);
        var contact = new Contact { Other = other, Normal = normal, Count = points.Count };
        for (var i = 0; i < points.Count; i++)
        {
            contact.OnOther[i] = points.ManifoldA[i];
            contact.OnBody[i] = points.ManifoldB[i];
        }

        contacts.Add(contact);
        work += WorkPerContact;
    }

    /// <summary>
    /// Whether the contact is on the edge between two adjoining blocks or triangles. A body sinks slightly into the floor, and then also
    /// touches the side of the next block, just below the floor's surface.
    /// </summary>
    private bool IsInternalEdge(in Contact contact, LooseBody body)
    {
        var maxHeight = MaxIgnoredEdgeHeight * body.HalfThickness;
        foreach (ref readonly var ground in CollectionsMarshal.AsSpan(contacts))
        {
            var facesSameWay = Vector3.Dot(ground.Normal, contact.Normal) > SameSideCosine;
            if (facesSameWay || ground.Other.Body != null) continue;

            // At an outer edge of a block, the contacts with its top and its side are each below the plane of the other. Keep both.
            var isBelowGround = HeightAbovePlane(contact, ground) < maxHeight;
            if (isBelowGround && HeightAbovePlane(ground, contact) > maxHeight) return true;
        }

        return false;
    }

    /// <summary>Returns how far the highest point of one contact is above the plane of another one.</summary>
    private static float HeightAbovePlane(in Contact contact, in Contact plane)
    {
        var highest = float.NegativeInfinity;
        for (var i = 0; i < contact.Count; i++)
            highest = MathF.Max(highest, Vector3.Dot(contact.OnOther[i] - plane.OnOther[0], plane.Normal));
        return highest;
    }

    /// <summary>Passes a contact on to Jitter, with its friction and bounce.</summary>
    private void RegisterInJitter(LooseBody body, Solid solid, in Contact contact)
    {
        var other = contact.Other;
        var otherBody = GetOrCreateJitterBody(other);
        if (other.Body is LooseBody { IsAwake: false } sleepingBody) sleepingBody.Wake();

        var position = contact.OnOther[0];
        var velocity = other.VelocityAt(position) - solid.VelocityAt(position);
        LogTouch(solid, other, position, contact.Normal, other.Velocity - body.Velocity);

        // Jitter stores the contact points for each pair of keys in an arbiter, but only four of them. A body may touch several sides of a
        // mesh, such as floor and wall. So add the side to the key, which gives each side its own arbiter.
        var otherKey = ((ulong)other.Id << SideBits) | (uint)SideOf(contact.Normal);
        var key = (ulong)solid.Id << SideBits;
        world.GetOrCreateArbiter(otherKey, key, otherBody, body.JitterBody, out var arbiter);

        var grip = Grip.Between(solid.Surface, other.Surface);
        var closingSpeed = Vector3.Dot(velocity, contact.Normal);
        ref var data = ref arbiter.Handle.Data;

        // Jitter computes the bounce when a new point is registered. By then, a falling body has overshot the surface and gained up to one
        // step's worth of speed. Leave that speed out, or each bounce would be higher than the one before.
        var acceleration = MathF.Max(AccelerationAlong(body, contact.Normal), AccelerationAlong(other.Body, contact.Normal));
        var speedGainPerStep = acceleration * PhysicsWorld.StepLength;
        data.Restitution = closingSpeed > speedGainPerStep ? grip.Bounce * (1 - speedGainPerStep / closingSpeed) : 0;
        for (var i = 0; i < contact.Count; i++) world.RegisterContact(arbiter, contact.OnOther[i], contact.OnBody[i], contact.Normal);

        // Set the new coefficient after RegisterContact, which uses the old one: it clamps the friction impulses from the previous substep.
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

    /// <summary>Returns the side that a normal belongs to, from 0 to 5: two for each axis.</summary>
    private static int SideOf(Vector3 normal)
    {
        var size = Vector3.Abs(normal);
        var axis = size.Y >= size.X && size.Y >= size.Z ? 1 : size.X >= size.Z ? 0 : 2;
        return axis * 2 + (normal[axis] > 0 ? 1 : 0);
    }

    /// <summary>Returns the body that represents a solid in Jitter. Balls and moving ground get theirs at the first contact.</summary>
    private RigidBody GetOrCreateJitterBody(Solid solid)
    {
        switch (solid.Body)
        {
            case LooseBody looseBody:
                return looseBody.JitterBody;
            case Ball ball:
                ball.JitterProxy ??= CreateJitterProxy(ball);
                if (ball.JitterProxy.Mass != ball.Settings.Mass) SetMass(ball.JitterProxy, ball);
                return ball.JitterProxy;
        }

        if (solid.Motion is not { } motion) return staticGround;
        if (motion.JitterProxy == null)
        {
            motion.JitterProxy = world.CreateRigidBody();
            motion.JitterProxy.MotionType = MotionType.Kinematic;
        }

        SetMotion(motion.JitterProxy, solid.Position, solid.Orientation, motion.Velocity, motion.AngularVelocity);
        return motion.JitterProxy;
    }

    private RigidBody CreateJitterProxy(Ball ball)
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

    /// <summary>Removes all contacts with a solid that was removed, changed or teleported, and wakes the bodies that touched it.</summary>
    public void Remove(Solid solid)
    {
        foreach (var body in bodies)
        {
            while (FindArbiter(body, solid) is { } arbiter)
            {
                world.Remove(arbiter);
                body.Wake();
            }
        }
    }

    private static Arbiter? FindArbiter(LooseBody body, Solid solid)
    {
        foreach (var arbiter in body.JitterBody.Contacts)
        {
            // Remove the touched side from the keys.
            var key = arbiter.Handle.Data.Key;
            var (firstId, secondId) = ((int)(key.Key1 >> SideBits), (int)(key.Key2 >> SideBits));
            if (firstId == solid.Id || secondId == solid.Id) return arbiter;
        }

        return null;
    }
}
