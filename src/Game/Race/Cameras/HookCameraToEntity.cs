using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Lets a camera follow its ball while the ball lives, and stay where the ball died.</summary>
public sealed class HookCameraToEntity : Component
{
    public Follow FollowCamera { private get; set; } = null!;
    public GameEntity Entity { private get; set; } = null!;

    protected override void Start()
    {
        FollowAgain();

        // Otherwise the camera would come flying from the world's origin, through whatever stands on the way.
        FollowCamera.Snap();
        Entity.OnEntityKilled += Stay;
        Entity.OnEntityRevived += FollowAgain;
    }

    protected override void OnDestroy()
    {
        if (Entity is null) return;
        Entity.OnEntityKilled -= Stay;
        Entity.OnEntityRevived -= FollowAgain;
    }

    private void FollowAgain() => FollowCamera.Following = Entity.Transform;

    private void Stay(Vector3 force) => FollowCamera.Following = null;
}
