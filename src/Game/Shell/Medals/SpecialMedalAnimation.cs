using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;

namespace Rollendra.Game.Shell;

/// <summary>Lets the special medal glow and shimmer; switched on once it has popped in.</summary>
public sealed class SpecialMedalAnimation : Component
{
    public Image medal = null!;
    public Image glow = null!;

    /// <summary>Pulses a second.</summary>
    public float timeInterval = 0.5f;
    public Color ogColor = Color.White;
    public float mutliplier = 0.1f;
    public float mutliplierOffset = 1;
    public Vector3 glowScale = new(1.8f, 1.8f, 1.8f);

    protected override void Start()
    {
        var rect = glow.Transform;
        rect.DOScale(glowScale * 1.1f, 1 / timeInterval)
            .Eased(Ease.InBounce).Loops(-1, TweenLoop.Yoyo).On(TweenClock.Real).For(this);
    }

    protected override void Update()
    {
        var light = mutliplierOffset + MathF.Sin(MathF.Tau * timeInterval * (float)Clock.RealTime) * mutliplier;
        medal.Color = (ogColor * light).WithAlpha(medal.Color.a);
    }
}
