using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Dialogs;

/// <summary>Plays a transition forwards to show an element, and backwards to hide it. The direction can change at any time.</summary>
public class HideShowAnimation : IHideShowAnimation
{
    public readonly Tween tween;

    /// <param name="independent">Whether the transition also plays while the game is paused. True in the other constructors.</param>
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
