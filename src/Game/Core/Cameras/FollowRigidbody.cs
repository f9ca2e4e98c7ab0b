namespace Rollendra.Game.Core;

/// <summary>Simple chase camera that moves in physics steps instead of frames.</summary>
public sealed class FollowRigidbody : Component
{
    public Transform? Following;

    /// <summary>With SmoothFollow, the fraction of the remaining distance that the camera covers per physics step.</summary>
    public float FollowSpeed;

    /// <summary>Along a locked axis, the camera ignores the target and adds the offset to its own position.</summary>
    public bool LockX, LockY, LockZ;
    public Vector3 Offset;
    public bool SmoothFollow = true;

    /// <summary>
    /// Added to the camera's position after each step, without an effect on the viewing direction. With SmoothFollow, the camera settles at
    /// a distance of AfterOffset / FollowSpeed from its goal.
    /// </summary>
    public Vector3 AfterOffset;

    protected override void PhysicsStep()
    {
        if (Following is not { IsAlive: true } followed) return;
        var position = Transform.Position;
        var target = followed.Position;
        var goal = new Vector3(LockX ? position.x : target.x, LockY ? position.y : target.y, LockZ ? position.z : target.z) + Offset;
        var t = SmoothFollow ? FollowSpeed : 1;
        Transform.Position = position.Lerp(goal, t) + AfterOffset;
        Transform.Rotation = Quaternion.LookRotation(-Offset);
    }
}
