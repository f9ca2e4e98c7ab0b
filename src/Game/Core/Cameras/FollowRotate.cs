using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>A camera that circles an axis, so that what it follows stays between it and the axis.</summary>
public sealed class FollowRotate : Component
{
    public Transform? Follow;

    /// <summary>Through the origin of the world; also the camera's up.</summary>
    public Vector3 Axis;

    /// <summary>The part of the way that the camera makes in a second.</summary>
    public float FollowSpeed;

    /// <summary>How far behind it stays with a square view; a wider view comes nearer.</summary>
    public float Offset;

    protected override void PhysicsStep()
    {
        if (Follow is not { IsAlive: true } followed || GetComponent<Camera>() is not { } camera) return;
        var outwards = (followed.Position - followed.Position.Multiply(Axis)).Normalized;
        var t = Clock.StepLength * FollowSpeed;
        Transform.Position = Transform.Position.Lerp(followed.Position + outwards * (Offset / camera.Aspect), t);
        Transform.Rotation = Quaternion.Slerp(Transform.Rotation, Quaternion.LookRotation(-outwards, Axis), t);
    }
}
