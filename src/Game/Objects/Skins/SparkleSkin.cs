using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>Emits sparkles when it lands, and shrinks to nothing when it breaks.</summary>
public sealed class SparkleSkin : Skin
{
    private const float MinPower = 0.1f;

    /// <summary>Surfaces whose normal points up less than this are too steep to count as a floor.</summary>
    private const float MinFloorNormalY = 0.75f;
    private const int Sparks = 10;

    public string sparklesPrefab = "";
    public AudioClip? contactSound;
    public AudioClip? dizzySound;
    public AudioClip? breakSound;

    private Tween? shrinking;

    protected override void OnBallBreaks(Vector3 force)
    {
        syncScale = false;
        shrinking = Transform.DOScale(Vector3.Zero, 0.5f).Eased(Ease.InQuad).OwnedBy(this);
        Play(breakSound, 0.7f);
    }

    protected override void OnBallHit(Vector3 normal, float power)
    {
        if (power <= MinPower || Vector3.Dot(normal, Vector3.Up) <= MinFloorNormalY) return;
        var sparkles = MakeCompanion(sparklesPrefab);
        sparkles.Transform.Position = Transform.Position;
        var particles = sparkles.GetComponent<ParticleSystem>()!;
        particles.Emit(Sparks);
        DestroyLater(sparkles, particles.Lifetime);
        PlayContact(contactSound, dizzySound, power, contactVolume: power, dizzyVolume: 1);
    }

    protected override void OnEntityRevived()
    {
        shrinking?.Kill();
        syncScale = true;
    }
}
