using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Objects;

/// <summary>The toy that floats where something can be won, and the confetti and fanfare when it is.</summary>
public sealed class PrizeToken : Component
{
    private const int Flakes = 400;
    private const float BobHeight = 0.05f;
    private const float BobSpeed = 2.4f;

    /// <summary>In degrees per second.</summary>
    private const float TurnSpeed = 80;

    /// <summary>What full excitement adds to the turning speed, as a multiple of it, and to the height.</summary>
    private const float ExtraTurns = 12, ExtraHeight = 0.5f;

    /// <summary>Set by the template.</summary>
    public Transform toy = null!;
    public ParticleSystem startEffect = null!;
    public AudioClip? revealSound;

    private float time;

    /// <summary>From 0 to 1.</summary>
    private float excitement;

    /// <summary>In degrees.</summary>
    private float angle;

    protected override void Update()
    {
        time += Clock.Delta;
        angle = (angle + TurnSpeed * (1 + ExtraTurns * excitement) * Clock.Delta) % 360;
        toy.LocalRotation = Quaternion.AngleAxis(angle, Vector3.Up);
        toy.SetLocalY(MathF.Sin(time * BobSpeed) * BobHeight + excitement * ExtraHeight);
    }

    /// <summary>To be called when the toy is touched: spins it faster and faster until the reveal, then calms it down.</summary>
    public void BuildTension() => TweenExcitement(1, Prizes.RevealDelay).OnComplete(() => TweenExcitement(0, seconds: 1));

    private Tween TweenExcitement(float to, float seconds) =>
        Tween.To(() => excitement, value => excitement = value, to, seconds).Eased(Ease.OutQuad).On(TweenClock.Real).OwnedBy(this);

    public void Celebrate()
    {
        startEffect.Emit(Flakes);
        if (revealSound is not null) Utils.PlayClipAtPoint(revealSound, Transform.Position, 1, SoundManager.Instance?.EffectsGroup);
    }

    public void Vanish() =>
        toy.DOScale(Vector3.Zero, 0.3f).Eased(Ease.InBack).OwnedBy(this).OnComplete(() => toy.SceneObject.Active = false);
}
