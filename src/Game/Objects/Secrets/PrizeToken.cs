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
    private const float TurnSpeed = 80;

    /// <summary>Set by the template.</summary>
    public Transform toy = null!;
    public ParticleSystem startEffect = null!;
    public AudioClip? revealSound;

    private float time;
    private float excitement;
    private float turn;

    protected override void Update()
    {
        time += Clock.Delta;
        turn = (turn + TurnSpeed * (1 + 12 * excitement) * Clock.Delta) % 360;
        toy.LocalRotation = Quaternion.AngleAxis(turn, Vector3.Up);
        toy.SetLocalY(MathF.Sin(time * BobSpeed) * BobHeight + excitement * 0.5f);
    }

    /// <summary>Spins the toy faster and faster when it is touched, to build up tension until the reveal.</summary>
    public void Stir() => Excite(1, Prizes.RevealDelay).OnComplete(() => Excite(0, 1));

    private Tween Excite(float to, float seconds) =>
        Tween.To(() => excitement, value => excitement = value, to, seconds).Eased(Ease.OutQuad).On(TweenClock.Real).For(this);

    public void Burst()
    {
        startEffect.Emit(Flakes);
        if (revealSound is not null) Utils.PlayClipAtPoint(revealSound, Transform.Position, 1, SoundManager.Instance?.EffectsGroup);
    }

    public void Vanish() => toy.DOScale(Vector3.Zero, 0.3f).Eased(Ease.InBack).For(this).OnComplete(() => toy.SceneObject.Active = false);
}
