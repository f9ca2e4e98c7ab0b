using System.Globalization;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The card of a campaign, chapter, level or arena: grey while it is locked, with a badge for what was reached.</summary>
public sealed class LevelCard : Card, IView
{
    private const float MoreSize = 72;

    /// <summary>In seconds: when the text in a badge begins to appear, and how long that takes.</summary>
    private const double BadgeFadeStart = 0.5;
    private const float BadgeFadeSeconds = 0.5f;

    /// <summary>Half the length of the animation that locks or unlocks the card, in seconds.</summary>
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

    /// <summary>Raised after every click. The argument tells whether the card is unlocked.</summary>
    public event Action<bool>? OnLevelSelected;

    /// <summary>Raised with the chosen option, or with null if the list was closed without a choice.</summary>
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
        BuildAround(
            [
                TitleText = Title().Stretching(),
                padlock = Icon(GoogleIcons.lock_icon, 40, Style.Text2).Sized(MoreSize),
                moreOptions = RoundButton(GoogleIcons.more_vert, MoreSize / 2).WhenClicked(AskForOption).Hidden(),
            ],
            Circle = InCorner(Box(Color.White, Shape.Pill)).Holds(
                Text = Widgets.Text("", Style.LargeButton, Style.OnPaper, TextAlign.Center)
                    .Shrinking().Fill(left: Space.Tiny, right: Space.Tiny),
                Checkmark = Icon(GoogleIcons.check, 60, Style.OnPaper).Fill()),
            medalPlace = InCorner(Area()));
        moreOptions.Depth = 0;
    }

    /// <summary>The card begins locked and without a badge. Several thumbnails take turns.</summary>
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

    /// <param name="time">In seconds; the badge counts up to it.</param>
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

    /// <summary>The circle grows, and then its content fades in.</summary>
    private Sequence BadgeAnimation(Label content) => Tween.Sequence()
        .Append(Circle.Transform.DOScale(Vector3.One, 1).Eased(Ease.OutCubic))
        .Insert(BadgeFadeStart, content.DOFade(1, BadgeFadeSeconds).Eased(Ease.OutCubic));

    private void ShowBadge(Sequence animation, bool animate)
    {
        animation.OwnedBy(this);
        textAnim = new HideShowAnimation(animation);
        textAnim.Show(animate);
    }

    /// <summary>Locks or unlocks the card, if wanted with a flash during which it changes its look.</summary>
    private void applyLock(State newState, bool animate)
    {
        LockState = newState;
        lockChange?.Complete();
        if (!animate)
        {
            ShowLockState();
            return;
        }

        // The colours change while the card is completely white. Before that, it shrinks back from a larger size.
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
        padlock.SceneObject.Active = locked;
        BackgroundImage.Grey = locked;
        Bar.Color = moreOptions.BackgroundOff = locked ? Style.Ink2 : Style.Paper;
        Bar.LipColor = locked ? Style.Ink0 : Style.PaperLip;
        TitleText.Color = moreOptions.ForegroundOff = locked ? Style.Text2 : Style.OnPaper;
    }

    private async Task AskForOption() =>
        OnMoreOptions?.Invoke(await DialogUiManager.Instance.OptionsDialog(Options, GoogleIcons.more_vert, "more options"));
}
