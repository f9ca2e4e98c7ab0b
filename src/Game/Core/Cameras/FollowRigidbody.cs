namespace Rollendra.Game.Core;

/// <summary>A simple chase camera that moves with the physics steps.</summary>
public sealed class FollowRigidbody : Component
{
    public Transform? Following;

    /// <summary>With SmoothFollow, the fraction of the remaining way that the camera covers per physics step.</summary>
    public float FollowSpeed;

    /// <summary>Along a locked axis the camera doesn't follow: the offset is added to its own position instead of the target's.</summary>
    public bool LockX, LockY, LockZ;
    public Vector3 Offset;
    public bool SmoothFollow = true;

    /// <summary>Added to the camera's position in each step, without changing the direction in which it looks.</summary>
    public Vector3 AfterOffset;

    protected override void PhysicsStep()
    {
        if (Following is not { IsAlive: true } followed) return;
        var position = Transform.Position;
        var other = followed.Position;
        var goal = new Vector3(LockX ? position.x : other.x, LockY ? position.y : other.y, LockZ ? position.z : other.z);
        Transform.Position = position.Lerp(goal + Offset, SmoothFollow ? FollowSpeed : 1) + AfterOffset;
        Transform.Rotation = Quaternion.LookRotation(-Offset);
    }
}
