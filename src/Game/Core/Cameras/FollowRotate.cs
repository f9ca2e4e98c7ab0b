using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Orbits an axis through the world's origin. The target is always between the camera and the axis.</summary>
public sealed class FollowRotate : Component
{
    public Transform? Follow;

    /// <summary>Has to be the x, y or z axis, such as (0, 1, 0). It's also the camera's up direction.</summary>
    public Vector3 Axis;

    /// <summary>Fraction of the remaining distance that the camera covers per second.</summary>
    public float FollowSpeed;

    /// <summary>Distance to the target at an aspect ratio of 1.</summary>
    public float Offset;

    protected override void PhysicsStep()
    {
        if (Follow is not { IsAlive: true } followed || GetComponent<Camera>() is not { } camera) return;

        // The axis is the x, y or z axis, so this only keeps the coordinate along it.
        var closestPointOnAxis = followed.Position.Multiply(Axis);
        var outwards = (followed.Position - closestPointOnAxis).Normalized;
        var t = Clock.StepLength * FollowSpeed;

        // A wider view shows more to the sides. Moving closer keeps the visible width the same.
        var distance = Offset / camera.Aspect;
        Transform.Position = Transform.Position.Lerp(followed.Position + outwards * distance, t);
        Transform.Rotation = Quaternion.Slerp(Transform.Rotation, Quaternion.LookRotation(-outwards, Axis), t);
    }
}
