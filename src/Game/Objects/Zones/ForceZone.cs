using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Pushes all balls inside it, by default equally hard everywhere.</summary>
public sealed class ForceZone : Component
{
    /// <summary>In the zone's own space.</summary>
    public Vector3 force;

    /// <summary>How the push depends on the height in the zone. Unset means that it doesn't.</summary>
    public Ease falloff = Ease.Unset;

    protected override void OnTriggerStay(Collider other)
    {
        if (other.GetComponent<GameEntity>() is null || other.GetComponent<Rigidbody>() is not { } body) return;
        body.AddForce(Transform.Rotation * force * StrengthAt(other.Transform.Position));
    }

    private float StrengthAt(Vector3 position)
    {
        if (falloff == Ease.Unset) return 1;

        // Near the zone's floor the quotient grows without limit, but Evaluate clamps it.
        var heightInZone = Transform.InverseTransformPoint(position).y;
        var zoneHeight = GetComponent<Collider>()!.Bounds.Size.y;
        return heightInZone == 0 ? 1 : falloff.Evaluate(zoneHeight / heightInZone);
    }
}
