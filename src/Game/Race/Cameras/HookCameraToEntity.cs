using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Lets a camera follow its ball while that lives, and stay where it died.</summary>
public sealed class HookCameraToEntity : Component
{
    public Follow FollowCamera { private get; set; } = null!;
    public GameEntity Entity { private get; set; } = null!;

    protected override void Start()
    {
        FollowAgain();

        // Else it would come flying from the middle of the world, through whatever stands there.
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
