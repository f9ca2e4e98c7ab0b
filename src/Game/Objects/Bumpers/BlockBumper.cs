using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A pad that pushes balls in a fixed direction, always with <see cref="Bumper.minForce"/>.</summary>
public sealed class BlockBumper : Bumper
{
    /// <summary>The direction of the push, in the pad's local space.</summary>
    public Vector3 Normal = Vector3.Up;

    protected override void OnTriggerEnter(Collider other)
    {
        if (BallOf(other) is { } ball) ricochet(ball, Transform.Rotation * Normal, force: 0, absolute: false);
    }
}
