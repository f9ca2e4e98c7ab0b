using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A pad that pushes every ball with the minimum force, in a fixed direction.</summary>
public sealed class BlockBumper : Bumper
{
    /// <summary>The direction of the push, in the pad's local space.</summary>
    public Vector3 Normal = Vector3.Up;

    protected override void OnTriggerEnter(Collider other)
    {
        if (BallOf(other) is { } ball) ricochet(ball, Transform.Rotation * Normal, 0, absolute: false);
    }
}
