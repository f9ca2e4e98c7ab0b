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

    /// <summary>Breaks the balls inside one by one, as the result is enumerated.</summary>
    public IEnumerable<BreakableBall> Trigger()
    {
        foreach (var collider in Overlap())
        {
            if (collider.GetComponent<BreakableBall>() is not { } ball) continue;
            var away = (collider.Transform.Position - Transform.Position).Normalized;
            ball.ShatterBall(away * -force);
            yield return ball;
        }
    }

    /// <summary>All colliders inside the volume.</summary>
    /// <param name="into">A list to reuse for the result. Only used if the volume is a sphere.</param>
    public List<Collider> Overlap(List<Collider>? into = null)
    {
        var scale = trigger == null ? Vector3.Zero : trigger!.Transform.LossyScale.Abs();
        switch (trigger)
        {
            case BoxCollider box:
                return Casts.OverlapBox(box.Transform.TransformPoint(box.Center), Vector3.Scale(box.Size, scale), box.Transform.Rotation);
            case SphereCollider sphere:
                // An uneven scale doesn't distort a sphere, so the average of its three parts counts.
                var radius = sphere.Radius * (scale.x + scale.y + scale.z) / 3;
                return Casts.OverlapSphere(sphere.Transform.TransformPoint(sphere.Center), radius, into: into);
            default:
                throw new ArgumentException($"Collider [{trigger}] not valid.");
        }
    }
}
