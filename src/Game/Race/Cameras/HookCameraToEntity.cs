using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Makes a camera follow a ball while the ball is alive. When it dies, the camera stops there.</summary>
public sealed class HookCameraToEntity : Component
{
    public Follow FollowCamera { private get; set; } = null!;
    public GameEntity Entity { private get; set; } = null!;

    protected override void Start()
    {
        FollowAgain();

        // Jump to the ball instead of flying there from the world's origin.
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
