using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Lets an element pop up from nothing.</summary>
public sealed class PopupReveal : Component, IHideShowAnimation
{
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
        var place = background is { } shown ? shown.Transform : Transform;
        var size = place.LocalScale;
        place.LocalScale = Vector3.Zero;
        return new HideShowAnimation(place.DOScale(size, 0.3f).Eased(Ease.OutBack).For(this));
    }
}
