using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Slides buttons in from the side by moving the pivot of their row.</summary>
public sealed class SideButtonAnimation : Component, IHideShowAnimation
{
    private const float SlideSeconds = 1;

    /// <summary>Pivot of the row when the buttons are fully visible.</summary>
    public Vector2 pivotTarget;

    private HideShowAnimation? animSequence;

    public bool IsUnderway => animSequence is { tween.IsPlaying: true };

    public void Show(bool animate) => (animSequence ??= SlideIn()).Show(animate);

    public void Hide(bool animate) => animSequence?.Hide(animate);

    private HideShowAnimation SlideIn()
    {
        var rect = (RectTransform)Transform;
        var slide = Tween.To(() => rect.Pivot, pivot => rect.Pivot = pivot, pivotTarget, SlideSeconds);
        return new HideShowAnimation(slide.Eased(Ease.OutCubic).OwnedBy(this));
    }
}
