using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Race;

/// <summary>Lets a camera shake round the place where its follower puts it.</summary>
public sealed class SyncShakeToFollow : Component
{
    public Follow? follow;
    public CameraShaker? shaker;

    protected override void Awake()
    {
        if (follow == null) return;
        follow!.OnPositionUpdate += () =>
        {
            shaker!.RestPosition = follow.Transform.Position;
            shaker.RestEulerAngles = follow.Transform.EulerAngles;
        };
    }
}
