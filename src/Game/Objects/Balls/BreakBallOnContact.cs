using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Breaks the balls inside a volume when its machine, such as a mace, strikes.</summary>
public sealed class BreakBallOnContact : Component
{
    public float force = 20;

    /// <summary>A box or a sphere.</summary>
    [Stored] public Collider? trigger;

    private readonly List<Collider> inside = [];

    /// <summary>Whether a ball is inside. Most strikes hit none, and this check is cheaper than <see cref="Trigger"/>.</summary>
    public bool HoldsBall => Overlap(inside).Exists(static collider => collider.GetComponent<BreakableBall>() is not null);

    /// <summary>Breaks the balls inside one by one, as the result is enumerated.</summary>
    public IEnumerable<BreakableBall> Trigger()
    {
        foreach (var collider in Overlap())
        {
            if (collider.GetComponent<BreakableBall>() is not { } ball) continue;
            ball.ShatterBall((collider.Transform.Position - Transform.Position).Normalized * -force);
            yield return ball;
        }
    }

    public List<Collider> Overlap(List<Collider>? into = null)
    {
        var scale = trigger == null ? default : trigger!.Transform.LossyScale.Abs();
        return trigger switch
        {
            BoxCollider box =>
                Casts.OverlapBox(box.Transform.TransformPoint(box.Center), Vector3.Scale(box.Size, scale), box.Transform.Rotation),
            SphereCollider sphere => Casts.OverlapSphere(
                sphere.Transform.TransformPoint(sphere.Center), sphere.Radius * (scale.x + scale.y + scale.z) / 3, into: into),
            _ => throw new ArgumentException($"Collider [{trigger}] not valid."),
        };
    }
}
