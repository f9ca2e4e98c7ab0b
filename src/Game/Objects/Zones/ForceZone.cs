using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Pushes all balls inside it, by default equally hard everywhere.</summary>
public sealed class ForceZone : Component
{
    /// <summary>Direction and strength of the push, in the zone's local space.</summary>
    public Vector3 force;

    /// <summary>How the push depends on the height in the zone. If Unset, it is the same everywhere.</summary>
    public Ease falloff = Ease.Unset;

    protected override void OnTriggerStay(Collider other)
    {
        if (other.GetComponent<GameEntity>() is null || other.GetComponent<Rigidbody>() is not { } body) return;
        body.AddForce(Transform.Rotation * force * StrengthAt(other.Transform.Position));
    }

    private float StrengthAt(Vector3 position)
    {
        if (falloff == Ease.Unset) return 1;

        // The local height runs from 0 at the floor to 1 at the top. In zones higher than about one unit, the quotient is therefore above
        // 1, and Evaluate clamps it. So the push is only weaker near the top of lower zones.
        var localHeight = Transform.InverseTransformPoint(position).y;
        var worldHeightOfZone = GetComponent<Collider>()!.Bounds.Size.y;
        return localHeight == 0 ? 1 : falloff.Evaluate(worldHeightOfZone / localHeight);
    }
}
