using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Objects;

/// <summary>A floating toy that marks a prize, with the confetti and fanfare for winning it.</summary>
public sealed class PrizeToken : Component
{
    private const int Flakes = 400;
    private const float BobHeight = 0.05f;
    private const float BobSpeed = 2.4f;

    /// <summary>In degrees per second.</summary>
    private const float TurnSpeed = 80;

    /// <summary>The increase in speed at full excitement, as a multiple of <see cref="TurnSpeed"/>.</summary>
    private const float ExtraTurns = 12;

    /// <summary>How much higher the toy floats at full excitement.</summary>
    private const float ExtraHeight = 0.5f;

    /// <summary>Set by the template.</summary>
    public Transform toy = null!;
    public ParticleSystem startEffect = null!;
    public AudioClip? revealSound;

    private float time;

    /// <summary>How wildly the toy moves, from 0 to 1.</summary>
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

    /// <summary>Spins the toy faster and faster until the prize is revealed, then calms it down. Called when it is touched.</summary>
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
