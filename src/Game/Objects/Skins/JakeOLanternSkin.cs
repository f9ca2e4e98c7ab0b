using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>A carved pumpkin that bursts.</summary>
public sealed class JakeOLanternSkin : Skin
{
    private const int Pieces = 20, GooDrops = 60;

    public Renderer pumpkin = null!;

    /// <summary>The light inside, seen through the face.</summary>
    public Renderer sphere = null!;

    /// <summary>Invisible; only casts the round shadow of a marble.</summary>
    public Renderer shadow = null!;
    public ParticleSystem explosion = null!;
    public ParticleSystem explosionGoo = null!;
    public AudioClip? hit;
    public AudioClip? smash;

    private void Show(bool on) => pumpkin.Enabled = sphere.Enabled = shadow.Enabled = on;

    protected override void OnBallBreaks(Vector3 force)
    {
        explosion.Emit(Pieces);
        explosionGoo.Emit(GooDrops);
        Show(false);
        Play(smash, 0.7f);
    }

    protected override void OnBallHit(Vector3 normal, float power) => Play(hit, power * 0.5f);

    protected override void OnEntityRevived() => Show(true);
}
