using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>A point where two colliders touch. The normal points from the other collider towards the one that gets the callback.</summary>
public readonly record struct ContactPoint(Vector3 Point, Vector3 Normal);

/// <summary>Describes a contact in collision callbacks. The object is reused, so it is only valid during the callback.</summary>
public sealed class Collision
{
    private readonly List<ContactPoint> points = [];

    /// <summary>The other collider.</summary>
    public Collider Collider { get; private set; } = null!;

    /// <summary>The other collider's rigidbody, if it has one.</summary>
    public Rigidbody? Body => Collider.Body;

    /// <summary>The object of the other rigidbody, or of the other collider if it has no rigidbody.</summary>
    public SceneObject SceneObject => Body is { } body ? body.SceneObject : Collider.SceneObject;

    /// <summary>
    /// Velocity of the other collider minus that of the receiver, just before the impact. For a ball that lands on the ground, it points
    /// upwards.
    /// </summary>
    public Vector3 RelativeVelocity { get; private set; }

    /// <summary>Coefficient of restitution: the speed after the bounce as a fraction of the speed before.</summary>
    public float Bounce { get; private set; }

    /// <summary>Has at least one point when a contact begins or continues, and none when it ends.</summary>
    public IReadOnlyList<ContactPoint> Contacts => points;

    /// <summary>Describes the touch from the point of view of one of its two solids, which receives the callback.</summary>
    /// <param name="toFirst">Whether the receiver is the first solid of the touch.</param>
    internal void Fill(Touch touch, bool toFirst, Collider other, ContactPhase phase)
    {
        Collider = other;
        RelativeVelocity = Vector3.Zero;
        Bounce = Grip.Between(touch.First.Surface, touch.Second.Surface).Bounce;
        points.Clear();
        if (phase == ContactPhase.Exit) return;

        // A touch stores its velocity and normals from the point of view of the first solid. For the second one, they are reversed.
        RelativeVelocity = toFirst ? touch.Velocity : -touch.Velocity;
        foreach (var point in touch.Points) points.Add(toFirst ? point : point with { Normal = -point.Normal });
    }
}
