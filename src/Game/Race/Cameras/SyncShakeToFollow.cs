using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Race;

/// <summary>Makes a camera shake around the position that its <see cref="Follow"/> component gives it.</summary>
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
