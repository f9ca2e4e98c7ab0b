using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>
/// A lane at an edge of the screen, which shows one notice after the other: each slides in, stays for a while and slides out again.
/// </summary>
public sealed class Toast : Component, IPointerClickHandler
{
    public enum Direction { Horizontal, Vertical }

    private const float SlideSeconds = 0.4f;
    private const float SideWidth = 760;

    /// <summary>The diameter of the white disc behind the icon.</summary>
    private const float Disc = 96;

    private readonly List<ToastInfo> toastInfos = [];
    private RectTransform wrapper = null!;
    private Label icon = null!;
    private Label title = null!;
    private Label message = null!;
    private Direction direction;
    private float targetPosForVerticalOnly;
    private CanvasGroup group = null!;
    private (ToastInfo Info, Tween Animation, Vector2 Hidden)? current;
    private Action? callback;

    /// <summary>How much higher than usual the next notices appear. Only for lanes at the top or bottom of the screen.</summary>
    public float Lift { get; set; }

    /// <summary>Whether the current notice runs on game time while the game is paused. It can't slide out then, so it's hidden.</summary>
    private bool IsFrozen => Clock.Scale == 0 && current is { Info.independentUpdate: false };

    /// <param name="duration">In seconds: how long the toast stays between sliding in and out.</param>
    /// <param name="independentUpdate">Whether it also plays while the game is paused.</param>
    /// <param name="callback">Runs when the toast is clicked, once.</param>
    public void Show(string? icon, string? title, string? message, float duration, bool independentUpdate = false, Action? callback = null)
    {
        toastInfos.Add(new ToastInfo(icon, title, message, duration, independentUpdate, callback));
        PlayNext();
    }

    /// <summary>Moves a lane at the left or right down, to make room for something else. Does nothing while a notice is shown.</summary>
    public void Lower(float by)
    {
        if (current == null) wrapper.AnchoredPosition -= new Vector2(0, by);
    }

    public void OnPointerClick(PointerEvent pointer)
    {
        var action = callback;
        callback = null;
        action?.Invoke();
    }

    /// <summary>A card that comes in flush with the left or right edge.</summary>
    internal static Toast AtSide(Vector2 edge)
    {
        var card = Box(Style.Ink1, Style.ButtonRadius);
        card.RoundCorners = edge == Corner.Left ? Corners.Right : Corners.Left;
        var toast = Build(card, new Padding(Space.Large, Space.Medium));
        toast.message.Wrapping();
        toast.title.Shrinking().Stretching();

        // The pivot is at the far side, so that the card lies outside the screen until it slides in.
        return toast.At(edge, 0, 0, SideWidth, 0).Pivoted(Vector2.One - edge).FittingContent(width: false);
    }

    /// <summary>A bar as wide as its text, which comes in from above or below.</summary>
    internal static Toast Lane(Vector2 edge, float shownAt)
    {
        var toast = Build(Box(Style.Ink1, Shape.Pill), new Padding(Space.Small, Space.Small, Space.Huge, Space.Small));
        toast.direction = Direction.Vertical;
        toast.targetPosForVerticalOnly = shownAt;

        // The pivot is at the far side, so that the bar lies outside the screen until it slides in.
        return toast.At(edge, 0, 0, 0, 0).Pivoted(Vector2.One - edge).FittingContent();
    }

    private static Toast Build(Shape ground, Padding padding)
    {
        var toast = ground.Named("Toast").SceneObject.AddComponent<Toast>();
        toast.wrapper = ground.Rect;
        toast.group = ground.AddCanvasGroup();
        ground.AsRow(gap: Space.Medium,
            Box(Color.White, Shape.Pill).Sized(Disc, Disc).Holds(toast.icon = Icon("", 56, Style.OnPaper).Fill()),
            Column(gap: 4,
                toast.title = Text("", Style.SmallButton, Style.Text).WithoutMarkup(),
                toast.message = Text("", Style.Body, Style.Text2).WithoutMarkup()).Sized(flexibleWidth: 1)).Padded(padding);
        return toast;
    }

    protected override void AfterUpdate()
    {
        PlayNext();
        group.Alpha = IsFrozen ? 0 : 1;
        group.BlocksRaycasts = !IsFrozen;
    }

    /// <summary>
    /// Shows the next notice. While the game is paused, notices that run on game time have to wait, and the others overtake them.
    /// </summary>
    private void PlayNext()
    {
        if (toastInfos.Find(static info => info.independentUpdate || Clock.Scale > 0) is not { } next) return;
        if (IsFrozen) RequeueCurrent();
        if (current != null) return;

        toastInfos.Remove(next);
        var hidden = wrapper.AnchoredPosition;
        var shown = ShownPosition(hidden);
        callback = next.callback;
        var animation = Tween.Sequence()
            .Append(Slide(shown).Eased(Ease.InCubic))
            .AppendInterval(next.duration)
            .Append(Slide(hidden).Eased(Ease.InOutCubic))
            .On(next.independentUpdate ? TweenClock.Real : TweenClock.Game)
            .OnComplete(Finish)
            .OwnedBy(this);
        current = (next, animation, hidden);

        icon.Text = next.icon ?? "";
        title.ShowText(next.title?.ToUpperInvariant());
        message.ShowText(next.message?.ToUpperInvariant());
        Layout.Rebuild(wrapper);
    }

    private Vector2 ShownPosition(Vector2 hidden)
    {
        if (direction == Direction.Vertical) return hidden.SetY(targetPosForVerticalOnly + Lift);
        var isAtRightEdge = wrapper.AnchorMin.x == 1;
        return hidden.SetX(isAtRightEdge ? hidden.x - wrapper.Size.x : wrapper.Size.x);
    }

    /// <summary>Puts the current notice back into the queue, so that it begins again when the game goes on.</summary>
    private void RequeueCurrent()
    {
        var (frozen, animation, hidden) = current!.Value;
        animation.Kill();
        wrapper.AnchoredPosition = hidden;
        current = null;
        toastInfos.Insert(0, frozen);
    }

    private Tween Slide(Vector2 to) =>
        Tween.To(() => wrapper.AnchoredPosition, value => wrapper.AnchoredPosition = value, to, SlideSeconds);

    private void Finish()
    {
        current = null;
        PlayNext();
    }

    private sealed record ToastInfo(string? icon, string? title, string? message, float duration, bool independentUpdate, Action? callback);
}
