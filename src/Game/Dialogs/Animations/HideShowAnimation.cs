using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Dialogs;

/// <summary>Appears by a transition and disappears by the same one backwards, from wherever it is.</summary>
public class HideShowAnimation : IHideShowAnimation
{
    public readonly Tween tween;

    /// <param name="independent">Also plays while the game is paused, as it does when this isn't said.</param>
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
