using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Scales an element up from zero to show it, and down to zero to hide it.</summary>
public sealed class PopupReveal : Component, IHideShowAnimation
{
    private const float GrowSeconds = 0.3f;

    /// <summary>The graphic to scale. If null, this element itself is scaled.</summary>
    public Graphic? background;

    private HideShowAnimation? transition;

    /// <summary>Created on first access, unless it has been set before. Creating it hides the graphic.</summary>
    public HideShowAnimation Transition
    {
        get => transition ??= HideAndCreateTransition();
        set => transition = value;
    }

    public void Show(bool animate) => Transition.Show(animate);

    public void Hide(bool animate) => Transition.Hide(animate);

    private HideShowAnimation HideAndCreateTransition()
    {
        var target = background is { } graphic ? graphic.Transform : Transform;
        var fullScale = target.LocalScale;
        target.LocalScale = Vector3.Zero;
        return new HideShowAnimation(target.DOScale(fullScale, GrowSeconds).Eased(Ease.OutBack).OwnedBy(this));
    }
}
