/*
 * Adds dust and a camera shake to hard hits, and a dust trail while the ball is grounded.
 * OnAttached creates the trail only if the entity has a Ball component, and Update then switches
 * its emission. Breaking goes through OnBallHit too, as a hit of at least full power.
 */
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>Heavy iron: where it lands, the ground shakes.</summary>
public sealed class MaceSkin : Skin
{
    private const float HardestForce = 40;
    private const int HitDust = 40;

    public AudioClip? metalHitSound;
    public string dustTrailPrefab = "";
    public string hitDustPrefab = "";

    private ParticleSystem? dustTrail;

    /// <summary>Null in replays and thumbnails, which have no physics.</summary>
    private Ball? ball;

    protected override void OnAttached()
    {
        ball = Player!.GetComponent<Ball>();
        if (ball == null) return;

        var dust = MakeCompanion(dustTrailPrefab);
        KeepAt(dust, Transform, Vector3.Down * 0.15f, SyncTransform.SyncMode.EveryFrame);
        dustTrail = dust.GetComponent<ParticleSystem>()!;
    }

    protected override void Update()
    {
        Follow();
        // A trail exists only if OnAttached found a Ball, so ball was set whenever this runs.
        if (dustTrail != null) dustTrail!.Emission = ball!.Grounded;
    }

    protected override void OnDisable() => dustTrail?.Emission = false;

    /// <summary>
    /// Power ends up between 1 and 2, so a break always passes the threshold for dust: a force of
    /// length 20 gives 1.5, played at volume 0.75.
    /// </summary>
    protected override void OnBallBreaks(Vector3 force) => OnBallHit(force.Normalized, 1 + Math.Clamp(force.Length / HardestForce, 0, 1));

    protected override void OnBallHit(Vector3 normal, float power)
    {
        if (power >= 1)
        {
            CameraManager.Instance?.Shake(Transform.Position, radius: 5, power: 5, duration: 2);
            var dust = MakeCompanion(hitDustPrefab);
            dust.Transform.SetPositionAndRotation(Transform.Position, Quaternion.LookRotation(normal));
            dust.GetComponent<ParticleSystem>()!.Emit(HitDust);
        }

        Play(metalHitSound, power * 0.5f);
    }
}
