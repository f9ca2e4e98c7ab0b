using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Dialogs;

/// <summary>
/// Appears by a transition and disappears by the same one backwards, from wherever it is. It also runs while the game is paused.
/// </summary>
public class HideShowAnimation : IHideShowAnimation
{
    private readonly Sequence transition;

    public HideShowAnimation(Sequence transition)
    {
        this.transition = transition;
        transition.Keep().On(TweenClock.Real).Paused();
    }

    public HideShowAnimation(Tween transition) : this(Tween.Sequence().Append(transition))
    {
    }

    public void Show(bool animate)
    {
        transition.PlayForward();
        if (!animate) transition.Complete();
    }

    public void Hide(bool animate)
    {
        transition.PlayBackwards();
        if (!animate) transition.Rewind();
    }
}
