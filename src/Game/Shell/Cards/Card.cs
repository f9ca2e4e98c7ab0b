using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Base class of all cards: a picture above a bar. Pressed cards shrink and flash.</summary>
public abstract class Card : Button, IMoveHandler
{
    public const float Radius = Style.ButtonRadius;

    /// <summary>Height of a bar with only a title. The big bar also has an author.</summary>
    public const float SmallBar = 88;
    public const float BigBar = 128;

    protected const float BadgeSize = 96;

    /// <summary>Distance from the centre of a badge to the card's upper and right edge.</summary>
    private const float BadgeInset = 68;

    private const float PressSeconds = 0.2f;

    /// <summary>How much a pressed card shrinks, as a fraction of its size.</summary>
    private const float PressShrinkage = 0.05f;

    /// <summary>Shrinks the card as soon as it is pressed.</summary>
    private HideShowAnimation touch = null!;

    /// <summary>Makes the card flash if it isn't released soon.</summary>
    private HideShowAnimation touchDown = null!;

    public Slideshow BackgroundImage { get; private set; } = null!;

    protected Shape Bar { get; private set; } = null!;

    /// <summary>A white overlay on the whole card. Transparent, except while the card flashes.</summary>
    protected Shape Transition { get; private set; } = null!;

    protected float BarHeight
    {
        set
        {
            // The picture covers the upper edge of the bar. Without this overlap, there could be a visible gap between them.
            Bar.AcrossBottom(0, value + Style.Stroke);
            BackgroundImage.Fill(bottom: value);
        }
    }

    /// <param name="inBar">Elements of the bar, from left to right.</param>
    /// <param name="onPicture">Elements on top of the picture. They must already have a position.</param>
    protected void BuildCard(Component[] inBar, params Component[] onPicture)
    {
        this.Holds(
            Bar = Box(Style.Paper, Radius),
            BackgroundImage = View<Slideshow>().Rounded(Radius, Corners.Top),
            Area(onPicture).Fill(),
            Transition = Box(Color.White.WithAlpha(0), Radius).Fill());
        Bar.AsRow(Space.Tiny, inBar).Padded(new Padding(Radius, Style.Stroke, Space.Tiny, 0));
        Bar.RoundCorners = Corners.Bottom;
        Bar.Lip = Style.Lip;
        Bar.LipColor = Style.PaperLip;
        BarHeight = SmallBar;
        Transition.RaycastTarget = false;
        FocusRing.Attach(this, Radius, Style.Lip);

        // The flash starts when the card has shrunk, so a short click doesn't show it.
        var shrink = Tween.Run(
            progress => Transform.LocalScale = Vector3.One * (1 - PressShrinkage * progress), PressSeconds).Eased(Ease.OutCubic);
        var flash = Tween.Sequence().AppendInterval(PressSeconds)
            .Append(Flash(0, 1, PressSeconds).Eased(Ease.InCubic))
            .Append(Flash(1, 0, PressSeconds).Eased(Ease.InCubic));
        touch = new HideShowAnimation(shrink.OwnedBy(this), independent: true);
        touchDown = new HideShowAnimation(flash.OwnedBy(this), independent: true);
    }

    protected static Label Title() => Text("", Style.ButtonText, Style.OnPaper).WithoutMarkup().Shrinking();

    /// <summary>Puts a badge into the picture's upper right corner.</summary>
    protected static T InCorner<T>(T badge) where T : Component =>
        badge.At(Corner.TopRight, BadgeInset, BadgeInset, BadgeSize, BadgeSize).Pivoted(Corner.Center);

    protected Tween Flash(float from, float to, float seconds) =>
        Tween.To(() => from, alpha => Transition.Color = Color.White.WithAlpha(alpha), to, seconds);

    public override void OnPointerDown(PointerEvent pointer)
    {
        base.OnPointerDown(pointer);
        touch.Show(animate: true);
        touchDown.Show(animate: true);
    }

    public override void OnPointerUp(PointerEvent pointer)
    {
        base.OnPointerUp(pointer);
        touch.Hide(animate: true);
        touchDown.Hide(animate: false);
    }

    /// <summary>Arrow keys move the focus to the next card. The down key can also reach the small button on this card.</summary>
    public void OnMove(MoveEvent data)
    {
        data.Used = true;
        UiNavManager.Focus(Neighbours.Find(this.Rect(), data.Direction, CanBeReached) ?? this);

        bool CanBeReached(Selectable other)
        {
            var cardAround = other.Transform.Parent?.GetComponentInParent<Card>();
            if (cardAround is null) return true;
            return ReferenceEquals(cardAround, this) && data.Direction == MoveDirection.Down;
        }
    }
}
