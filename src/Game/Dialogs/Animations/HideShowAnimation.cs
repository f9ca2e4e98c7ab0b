using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Dialogs;

/// <summary>Shows something by playing a transition, and hides it by playing the same one backwards, even from the middle.</summary>
public class HideShowAnimation : IHideShowAnimation
{
    public readonly Tween tween;

    /// <param name="independent">Whether it also plays while the game is paused; the other constructors say yes.</param>
    public HideShowAnimation(Tween tween, bool independent)
    {
        this.tween = tween.Keep().Paused();
        if (independent) tween.On(TweenClock.Real);
    }

    public HideShowAnimation(Sequence transition) : this(transition, independent: true)
    {
    }

    public HideShowAnimation(Tween transition) : this(Tween.Sequence().Append(transition))
    {
    }

    public void Show(bool animate)
    {
        tween.PlayForward();
        if (!animate) tween.Complete();
    }

    public void Hide(bool animate)
    {
        tween.PlayBackwards();
        if (!animate) tween.Rewind();
    }
}
