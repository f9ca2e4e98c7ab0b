using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Race;

/// <summary>Lets a camera shake around the position to which its Follow component moves it.</summary>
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
