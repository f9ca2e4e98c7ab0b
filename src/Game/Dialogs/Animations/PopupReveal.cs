using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Lets an element pop up from nothing.</summary>
public sealed class PopupReveal : Component, IHideShowAnimation
{
    private const float GrowSeconds = 0.3f;

    /// <summary>The graphic that grows, or null for this element. Reading <see cref="Transition"/> for the first time hides it.</summary>
    public Graphic? background;

    private HideShowAnimation? transition;

    public HideShowAnimation Transition
    {
        get => transition ??= GrowFromNothing();
        set => transition = value;
    }

    public void Show(bool animate) => Transition.Show(animate);

    public void Hide(bool animate) => Transition.Hide(animate);

    private HideShowAnimation GrowFromNothing()
    {
        var growing = background is { } graphic ? graphic.Transform : Transform;
        var fullScale = growing.LocalScale;
        growing.LocalScale = Vector3.Zero;
        return new HideShowAnimation(growing.DOScale(fullScale, GrowSeconds).Eased(Ease.OutBack).OwnedBy(this));
    }
}
