using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Shell;

/// <summary>A text badge with an animation: first its circle grows, if it has one, and then its text appears.</summary>
public sealed class Star : Component, IHideShowAnimation
{
    public Transform? Circle;
    private HideShowAnimation animSequence = null!;

    /// <summary>Hides the badge, and creates the animation in which it appears.</summary>
    protected override void Awake()
    {
        var text = GetComponent<Label>()!;
        text.Color = text.Color.WithAlpha(0);
        Transform.LocalScale = Vector3.Zero;

        var sequence = Tween.Sequence();
        if (Circle != null) sequence.Append(GrowToFullSize(Circle!).Eased(Ease.OutCubic));
        sequence.Append(text.DOFade(1, 1).Eased(Ease.OutElastic));
        sequence.Join(GrowToFullSize(Transform).Eased(Ease.OutElastic));
        sequence.OwnedBy(this);
        animSequence = new HideShowAnimation(sequence);
    }

    private static Tween GrowToFullSize(Transform part) => part.DOScale(Vector3.One, 1);

    public void Show(bool animate) => animSequence.Show(animate);

    public void Hide(bool animate) => animSequence.Hide(animate);
}
