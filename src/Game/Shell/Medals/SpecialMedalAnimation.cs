using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Makes the special medal glow and shimmer. Enabled when the medal has appeared.</summary>
public sealed class SpecialMedalAnimation : Component, IView
{
    private Image medal = null!;
    private Image glow = null!;

    /// <summary>Despite its name, this is the frequency of the animation, in pulses per second.</summary>
    public float timeInterval = 0.5f;
    public Color ogColor = Color.White;
    public float mutliplier = 0.1f;
    public float mutliplierOffset = 1;
    public Vector3 glowScale = new(1.8f, 1.8f, 1.8f);

    void IView.Build() => this.Fill().With(special => special.Enabled = false).Holds(
        glow = Picture().Fill().With(picture => picture.Sprite = MedalSprites.Glow),
        medal = Picture().Fill().With(picture => picture.Sprite = MedalSprites.Of(MedalType.Special)));

    protected override void Start()
    {
        const int forever = -1;
        glow.Transform.DOScale(glowScale * 1.1f, 1 / timeInterval)
            .Eased(Ease.InBounce).Loops(forever, TweenLoop.Yoyo).On(TweenClock.Real).OwnedBy(this);
    }

    protected override void Update()
    {
        var brightness = mutliplierOffset + MathF.Sin(MathF.Tau * timeInterval * (float)Clock.RealTime) * mutliplier;
        medal.Color = (ogColor * brightness).WithAlpha(medal.Color.a);
    }
}
