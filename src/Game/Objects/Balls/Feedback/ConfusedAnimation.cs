/*
 * Keeps three lines swinging without end and only fades the group around them in and out. Awake
 * starts the swings and hides the group at once; attaching and detaching then play the fade.
 * Detaching destroys nothing, so one instance can be shown again and again.
 */
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Objects;

/// <summary>Three lines that sway above a ball that is stuck.</summary>
public sealed class ConfusedAnimation : Effect
{
    private const float Sway = 25, SwayTime = 0.5f, FadeTime = 0.3f;

    public CanvasGroup group = null!;
    public RectTransform lineA = null!, lineB = null!, lineC = null!;

    private HideShowAnimation fadeInOut = null!;

    protected override void Awake()
    {
        Swing(lineA, Sway);
        Swing(lineB, -Sway);
        Swing(lineC, Sway);
        group.Alpha = 0;
        fadeInOut = new HideShowAnimation(group.DoFade(1, FadeTime).Eased(Ease.OutQuad).OwnedBy(this));
        fadeInOut.Hide(animate: false);
    }

    private static void Swing(RectTransform line, float from)
    {
        // The tween starts from the current position, so this sets one end of the swing: from 25
        // to -25 and back takes one second.
        line.SetAnchorY(from);
        line.DOAnchorPosY(-from, SwayTime)
            .Eased(Ease.InOutQuad).Loops(-1, TweenLoop.Yoyo).OwnedBy(line);
    }

    public override void OnAttached(GameEntity entity) => fadeInOut.Show(animate: true);

    public override void OnDetached(GameEntity entity) => fadeInOut.Hide(animate: true);
}
