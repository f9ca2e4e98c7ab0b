using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Plays the sounds of a bowling ball that is hit, and leaves shards when it breaks.</summary>
public sealed class BreakableBowlingBall : Component
{
    private const float MaxVolume = 0.5f;

    public GameEntity entity = null!;

    /// <summary>The template of the shards into which the ball breaks.</summary>
    public string brokenBallPrefab = "";
    public AudioClip contactSound = null!;
    public AudioClip dizzySound = null!;

    protected override void Awake()
    {
        entity.OnEntityKilled += Break;
        if (entity.GetComponent<BreakableBall>() is { } breakable) breakable.OnContact += PlayHitSound;
    }

    private void Break(Vector3 force)
    {
        var hasFallen = force == Vector3.Zero;
        if (hasFallen) return;

        var body = entity.GetComponent<Rigidbody>()!;
        var shards = TemplateRegistry.Create(brokenBallPrefab).GetComponent<Shatter>()!;
        shards.ShatterBall(force, GetComponent<MeshRenderer>()!, body.Velocity, body.AngularVelocity);
    }

    /// <param name="power">Power of the hit. Exactly 1 if it makes the ball dizzy; see <see cref="BreakableBall.OnContact"/>.</param>
    private void PlayHitSound(Vector3 direction, float power) =>
        Utils.PlayEffect(power == 1 ? dizzySound : contactSound, Transform.Position, power * MaxVolume);
}
