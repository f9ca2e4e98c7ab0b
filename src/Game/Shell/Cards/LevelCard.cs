using System.Globalization;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The card of a campaign, chapter, level or arena. It is grey while locked, and has a badge for the player's result.</summary>
public sealed class LevelCard : Card, IView
{
    private const float MoreButtonSize = 72;

    /// <summary>Time in the badge animation at which the badge's text begins to fade in, in seconds.</summary>
    private const double BadgeFadeStart = 0.5;
    private const float BadgeFadeSeconds = 0.5f;

    /// <summary>Duration of each half of the lock animation, in seconds: the card turns white, and then becomes visible again.</summary>
    public float animationDuration = 0.5f;

    private Label TitleText = null!;
    private Label padlock = null!;
    private OldButton moreOptions = null!;
    private Shape Circle = null!;
    private Label Text = null!;
    private Label Checkmark = null!;
    private RectTransform medalPlace = null!;
    private MedalAnimation? Medal;
    private HideShowAnimation? textAnim;
    private Tween? lockChange;

    public new enum State { Locked, Unlocked }

    /// <summary>Raised after each click. The argument is true if the card is unlocked.</summary>
    public event Action<bool>? OnLevelSelected;

    /// <summary>Raised when the list of options closes, with the chosen option or null.</summary>
    public event Action<string?>? OnMoreOptions;

    public State LockState { get; private set; }

    public IReadOnlyList<string> Options
    {
        get;
        set
        {
            field = value;
            moreOptions.SceneObject.Active = value.Count > 0;
        }
    } = [];

    void IView.Build()
    {
        BuildCard(
            [
                TitleText = Title().Stretching(),
                padlock = Icon(GoogleIcons.lock_icon, 40, Style.Text2).Sized(MoreButtonSize),
                moreOptions = RoundButton(GoogleIcons.more_vert, MoreButtonSize / 2).WhenClicked(AskForOption).Hidden(),
            ],
            Circle = InCorner(Box(Color.White, Shape.Pill)).Holds(
                Text = Widgets.Text("", Style.LargeButton, Style.OnPaper, TextAlign.Center)
                    .Shrinking().Fill(left: Space.Tiny, right: Space.Tiny),
                Checkmark = Icon(GoogleIcons.check, 60, Style.OnPaper).Fill()),
            medalPlace = InCorner(Area()));
        moreOptions.Depth = 0;
    }

    /// <summary>Sets the title and the pictures. The card starts locked and without a badge.</summary>
    public void Setup(string title, params IReadOnlyList<Thumbnail> thumbnail)
    {
        Name = TitleText.Text = title;
        BackgroundImage.Show(thumbnail);
        Lock(animate: false);
        Circle.Transform.LocalScale = Vector3.Zero;
        Text.Color = Checkmark.Color = Style.OnPaper.WithAlpha(0);
    }

    public void Unlock(bool animate) => applyLock(State.Unlocked, animate);

    public void Lock(bool animate) => applyLock(State.Locked, animate);

    /// <param name="time">In seconds. If animated, the badge counts up to this number.</param>
    public void ShowTime(bool animate, int time)
    {
        Text.Text = "0";
        var countUp = Tween.To(
            () => 0, seconds => Text.Text = MathF.Round(seconds).ToString(CultureInfo.InvariantCulture), time, BadgeFadeSeconds);
        ShowBadge(BadgeAnimation(Text).Insert(BadgeFadeStart, countUp.Eased(Ease.Linear)), animate);
    }

    public void ShowCheckmark(bool animate) => ShowBadge(BadgeAnimation(Checkmark), animate);

    public void ShowMedal(bool animate, MedalType medal)
    {
        Medal ??= medalPlace.Add(View<MedalAnimation>());
        Medal.Radius = BadgeSize / 2;
        Medal.Init(medal);
        Medal.Show(animate);
    }

    public void HideTime(bool animate) => textAnim?.Hide(animate);

    protected override void Click(PointerEvent pointer)
    {
        base.Click(pointer);
        OnLevelSelected?.Invoke(LockState == State.Unlocked);
    }

    /// <summary>Creates an animation in which the circle grows, and its content fades in during the second half.</summary>
    private Sequence BadgeAnimation(Label content) => Tween.Sequence()
        .Append(Circle.Transform.DOScale(Vector3.One, 1).Eased(Ease.OutCubic))
        .Insert(BadgeFadeStart, content.DOFade(1, BadgeFadeSeconds).Eased(Ease.OutCubic));

    private void ShowBadge(Sequence animation, bool animate)
    {
        animation.OwnedBy(this);
        textAnim = new HideShowAnimation(animation);
        textAnim.Show(animate);
    }

    /// <summary>Locks or unlocks the card. If animated, the card flashes, and changes its look while it is completely white.</summary>
    private void applyLock(State newState, bool animate)
    {
        LockState = newState;
        lockChange?.Complete();
        if (!animate)
        {
            ShowLockState();
            return;
        }

        // The card is enlarged at the start, and has shrunk to its normal size when it is white.
        var shrinkStart = animationDuration / 2;
        var shrinkSeconds = animationDuration / 2;
        Transform.LocalScale = Vector3.One * 1.1f;
        lockChange = Tween.Sequence()
            .Append(Flash(0, 1, animationDuration).Eased(Ease.InCubic))
            .AppendCall(ShowLockState)
            .Append(Flash(1, 0, animationDuration).Eased(Ease.OutCubic))
            .Insert(shrinkStart, Transform.DOScale(Vector3.One, shrinkSeconds).Eased(Ease.InCubic))
            .On(TweenClock.Real).OwnedBy(this).OnComplete(() => lockChange = null);
    }

    private void ShowLockState()
    {
        var locked = LockState == State.Locked;
        var barColor = locked ? Style.Ink2 : Style.Paper;
        var textColor = locked ? Style.Text2 : Style.OnPaper;
        padlock.SceneObject.Active = locked;
        BackgroundImage.Grey = locked;
        Bar.Color = barColor;
        Bar.LipColor = locked ? Style.Ink0 : Style.PaperLip;
        TitleText.Color = textColor;
        moreOptions.BackgroundOff = barColor;
        moreOptions.ForegroundOff = textColor;
    }

    private async Task AskForOption() =>
        OnMoreOptions?.Invoke(await DialogUiManager.Instance.OptionsDialog(Options, GoogleIcons.more_vert, "more options"));
}
