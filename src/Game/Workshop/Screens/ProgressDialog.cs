/*
 * Lays out an icon and a label in a row, then keeps the icon turning by a tween that Awake starts.
 * The owner only sets the message and toggles the object.
 */
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Workshop;

/// <summary>A message beside a rotating arrow. Doesn't block input, so that the user can continue typing during a search.</summary>
public sealed class ProgressDialog : Component, IView
{
    private const float IconSize = 72;

    private RectTransform refreshIcon = null!;
    private Label message = null!;

    public string Message
    {
        get => message.Text;
        set => message.Text = value;
    }

    void IView.Build() => this.AsRow(gap: Space.Medium,
            Area(refreshIcon = Icon(GoogleIcons.refresh, IconSize).Fill().Rect()).Sized(IconSize, IconSize),
            message = Text("", Style.ButtonText))
        .Padded(new Padding(Space.Large, Space.Wide, Space.Huge, Space.Wide)).WithBackground(Style.Ink1, Shape.Pill).FittingContent();

    /// <summary>
    /// Needs the icon that Build assigns. A full turn ends at the angle where it began, and linear
    /// easing keeps the speed even, so the repetition shows no jolt.
    /// </summary>
    protected override void Awake() =>
        refreshIcon.TweenTurn(new Vector3(0, 0, -360), seconds: 1).Eased(Ease.Linear).Loops(-1).On(TweenClock.Real);
}
