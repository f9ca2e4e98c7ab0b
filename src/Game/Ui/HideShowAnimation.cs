using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Ui;

/// <summary>Keeps a change that shows something when it is played forwards and hides it backwards.</summary>
public sealed class HideShowAnimation
{
    /// <param name="independent">Also plays while the game is paused.</param>
    public HideShowAnimation(Tween tween, bool independent)
    {
        this.tween = tween.Keep().Paused();
        if (independent) tween.On(TweenClock.Real);
    }

    public readonly Tween tween;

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
