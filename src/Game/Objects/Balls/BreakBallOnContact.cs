using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Breaks the balls inside a volume when its machine, such as a mace, strikes.</summary>
public sealed class BreakBallOnContact : Component
{
    public float force = 20;

    /// <summary>A box or a sphere.</summary>
    [Stored] public Collider? trigger;

    private readonly List<Collider> reusedList = [];

    /// <summary>Whether a ball is inside. Most strikes hit none, and this check is cheaper than <see cref="Trigger"/>.</summary>
    public bool HoldsBall => Overlap(reusedList).Exists(static collider => collider.GetComponent<BreakableBall>() is not null);

    /// <summary>Breaks the balls inside the volume lazily: each one only breaks when the caller's loop reaches it.</summary>
    public IEnumerable<BreakableBall> Trigger()
    {
        foreach (var collider in Overlap())
        {
            if (collider.GetComponent<BreakableBall>() is not { } ball) continue;

            // The machine crushes the ball against the floor, whose push points back at the machine.
            var away = (collider.Transform.Position - Transform.Position).Normalized;
            ball.ShatterBall(away * -force);
            yield return ball;
        }
    }

    /// <summary>All colliders inside the volume.</summary>
    /// <param name="into">A list to reuse for the result. Only sphere casts support this; for a box, the result is a new list.</param>
    public List<Collider> Overlap(List<Collider>? into = null)
    {
        switch (trigger)
        {
            case BoxCollider box:
                var size = Vector3.Scale(box.Size, box.Transform.LossyScale.Abs());
                return Casts.OverlapBox(box.Transform.TransformPoint(box.Center), size, box.Transform.Rotation);
            case SphereCollider sphere:
                // A sphere stays round under an uneven scale: its radius grows by the average of the x, y and z scale.
                var scale = sphere.Transform.LossyScale.Abs();
                var radius = sphere.Radius * (scale.x + scale.y + scale.z) / 3;
                return Casts.OverlapSphere(sphere.Transform.TransformPoint(sphere.Center), radius, into: into);
            default:
                throw new ArgumentException($"Collider [{trigger}] not valid.");
        }
    }
}
