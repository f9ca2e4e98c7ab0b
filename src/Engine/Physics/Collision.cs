using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>
/// A place where two colliders touch. The normal points away from the other collider, towards the one whose component gets the message.
/// </summary>
public readonly record struct ContactPoint(Vector3 Point, Vector3 Normal);

/// <summary>What a component is told about a contact. Valid only while the message is handled.</summary>
public sealed class Collision
{
    private readonly List<ContactPoint> points = [];

    /// <summary>The other collider.</summary>
    public Collider Collider { get; private set; } = null!;

    /// <summary>The other collider's body, if it has one.</summary>
    public Rigidbody? Body => Collider.Body;

    /// <summary>The object of the other body, or of the other collider if it has no body.</summary>
    public SceneObject SceneObject => Body is { } body ? body.SceneObject : Collider.SceneObject;

    /// <summary>
    /// The other collider's velocity relative to the component's own, just before the contact was solved: upwards for a ball that lands.
    /// </summary>
    public Vector3 RelativeVelocity { get; private set; }

    /// <summary>The fraction of a hit's speed at which the two surfaces bounce apart by themselves.</summary>
    public float Bounce { get; private set; }

    /// <summary>At least one point when a contact begins or continues; none when it ends.</summary>
    public IReadOnlyList<ContactPoint> Contacts => points;

    internal void Fill(Touch touch, bool toFirst, Collider other, ContactPhase phase)
    {
        Collider = other;
        RelativeVelocity = Vector3.Zero;
        Bounce = Grip.Between(touch.First.Surface, touch.Second.Surface).Bounce;
        points.Clear();
        if (phase == ContactPhase.Exit) return;

        // A touch holds velocity and normals as its first solid feels them.
        RelativeVelocity = toFirst ? touch.Velocity : -touch.Velocity;
        foreach (var point in touch.Points) points.Add(toFirst ? point : point with { Normal = -point.Normal });
    }
}
