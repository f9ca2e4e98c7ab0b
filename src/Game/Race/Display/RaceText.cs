using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>
/// A line of text with a number on the right, such as a player's race time. When it appears, its background grows from a circle to the
/// whole width.
/// </summary>
public sealed class RaceText : Component, IView
{
    public const float Height = 96;
    private const float GapWithIcon = 10;
    private const float GapWithoutIcon = 30;

    private CanvasGroup canvasGroup = null!;
    private LayoutElement iconTextSpace = null!;
    private Shape background = null!;
    private Label icon = null!;
    private Label firstText = null!;
    private Label secondText = null!;

    /// <summary>Whether to show the line as soon as it is created.</summary>
    public bool autoPlay;

    private HideShowAnimation? transition;
    private float widthTween;

    public string FirstText
    {
        get => firstText.Text;
        set => firstText.Text = value;
    }

    public string SecondText
    {
        get => secondText.Text;
        set => secondText.Text = value;
    }

    public string Icon
    {
        get => icon.Text;
        set
        {
            icon.Text = value;
            icon.SceneObject.Active = value.Length > 0;
            iconTextSpace.PreferredWidth = value.Length > 0 ? GapWithIcon : GapWithoutIcon;
        }
    }

    public Color IconColor
    {
        get => icon.Color;
        set => icon.Color = value;
    }

    /// <summary>Progress of the background's animation: 0 is a circle, 1 is the whole width.</summary>
    public float WidthTween
    {
        get => widthTween;
        set
        {
            widthTween = value;
            var line = (RectTransform)Transform;
            var width = line.Size.y + (line.Size.x - line.Size.y) * value;
            background.Rect.SizeDelta = new Vector2(width, background.Rect.SizeDelta.y);
        }
    }

    void IView.Build()
    {
        canvasGroup = this.Sized(height: Height).Holds(
            background = Box(Style.Ink2, Shape.Pill).At(Corner.Left, 0, 0, Height - Space.Tiny, Height - Space.Tiny),

            // With this padding, an icon of width 72 is centred in the rounded left end of the background.
            Row(gap: 6,
                    icon = Widgets.Icon("", 44).Sized(72),
                    iconTextSpace = Element<LayoutElement>("Gap"),
                    firstText = Text("", Style.ButtonText).WithoutMarkup().Shrinking().Sized(flexibleWidth: 1),
                    secondText = Text("", Style.Number, align: TextAlign.Right).WithEvenDigits())
                .Padded(new Padding(Space.Tiny, 0, 44, 0)).Fill()).AddCanvasGroup(alpha: 0);
        SetTextAlpha(0);
        icon.OutlineWidth = 0.12f;
        icon.OutlineColor = Color.White;
        Icon = GoogleIcons.lens;
    }

    protected override void Awake()
    {
        if (autoPlay) Show(animate: true);
    }

    // The layout may change the width of the line at any time. The setter then recomputes the width of the background.
    protected override void OnRectChanged() => WidthTween = widthTween;

    public void Show(bool animate) => Transition().Show(animate);

    public void Show(string name, float time, Color dot)
    {
        FirstText = name;
        SecondText = time.ToString("N2");
        IconColor = dot;
        Show(animate: true);
    }

    public void Hide(bool animate) => Transition().Hide(animate);

    /// <summary>Returns the animation that shows the line. It also plays while the game is paused.</summary>
    private HideShowAnimation Transition() => transition ??= new HideShowAnimation(
        Tween.Sequence()
            .Append(canvasGroup.DoFade(1, 0.4f).Eased(Ease.InOutQuad))
            .Append(Tween.To(() => WidthTween, width => WidthTween = width, 1, 1).Eased(Ease.InOutQuad))
            .Append(Tween.To(() => firstText.Color.a, SetTextAlpha, 1, 0.5f).Eased(Ease.InOutQuad))
            .OwnedBy(this),
        independent: true);

    private void SetTextAlpha(float alpha)
    {
        firstText.Color = firstText.Color.WithAlpha(alpha);
        secondText.Color = secondText.Color.WithAlpha(alpha);
    }
}
