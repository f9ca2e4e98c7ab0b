using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>A camera that circles an axis, so that its target is always between the camera and the axis.</summary>
public sealed class FollowRotate : Component
{
    public Transform? Follow;

    /// <summary>The direction of the axis, which runs through the world's origin. It's also the camera's up direction.</summary>
    public Vector3 Axis;

    /// <summary>The fraction of the remaining way that the camera covers per second.</summary>
    public float FollowSpeed;

    /// <summary>The distance to the target if the view is square. With a wider view the camera comes nearer.</summary>
    public float Offset;

    protected override void PhysicsStep()
    {
        if (Follow is not { IsAlive: true } followed || GetComponent<Camera>() is not { } camera) return;
        var nearestOnAxis = followed.Position.Multiply(Axis);
        var outwards = (followed.Position - nearestOnAxis).Normalized;
        var t = Clock.StepLength * FollowSpeed;
        Transform.Position = Transform.Position.Lerp(followed.Position + outwards * (Offset / camera.Aspect), t);
        Transform.Rotation = Quaternion.Slerp(Transform.Rotation, Quaternion.LookRotation(-outwards, Axis), t);
    }
}
