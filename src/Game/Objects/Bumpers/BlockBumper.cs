using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A pad that gives every ball the same push, its least one, in a fixed direction.</summary>
public sealed class BlockBumper : Bumper
{
    /// <summary>In its own directions.</summary>
    public Vector3 Normal = Vector3.Up;

    protected override void OnTriggerEnter(Collider other)
    {
        if (BallOf(other) is { } ball) ricochet(ball, Transform.Rotation * Normal, 0, absolute: false);
    }
}
