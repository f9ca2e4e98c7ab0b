using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>
/// Shows short notices at one edge of the screen, one after the other. Each notice slides in, stays for a while and slides out again.
/// </summary>
public sealed class Toast : Component, IPointerClickHandler
{
    public enum Direction { Horizontal, Vertical }

    private const float SlideSeconds = 0.4f;
    private const float SideWidth = 760;

    /// <summary>Diameter of the white disc behind the icon.</summary>
    private const float DiscSize = 96;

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

    /// <summary>Moves the next notices up by this distance. Only for notices at the top or bottom edge.</summary>
    public float Lift { get; set; }

    /// <summary>Whether a pause has stopped the current notice, because its animation runs in game time. It is hidden then.</summary>
    private bool IsCurrentStopped => Clock.Scale == 0 && current is { Info.independentUpdate: false };

    /// <summary>Adds a notice to the queue.</summary>
    /// <param name="duration">Time between sliding in and sliding out, in seconds.</param>
    /// <param name="independentUpdate">If true, the notice is animated in real time, even while the game is paused.</param>
    /// <param name="callback">Called when the notice is clicked for the first time.</param>
    public void Show(string? icon, string? title, string? message, float duration, bool independentUpdate = false, Action? callback = null)
    {
        toastInfos.Add(new ToastInfo(icon, title, message, duration, independentUpdate, callback));
        PlayNext();
    }

    /// <summary>Moves all further notices at the left or right edge down. Ignored while a notice is visible.</summary>
    public void Lower(float by)
    {
        if (current == null) wrapper.AnchoredPosition -= new Vector2(0, by);
    }

    /// <summary>Moves all further notices at the left or right edge to the top of the screen. Ignored while a notice is visible.</summary>
    public void MoveToTop()
    {
        if (current != null) return;
        var side = wrapper.AnchorMin.x;
        this.At(new Vector2(side, 1), 0, Space.Large, SideWidth, 0).Pivoted(new Vector2(1 - side, 1));
    }

    public void OnPointerClick(PointerEvent pointer)
    {
        var action = callback;
        callback = null;
        action?.Invoke();
    }

    /// <summary>Creates a toast for the left or right edge: a card of fixed width that slides in from the side.</summary>
    internal static Toast AtLeftOrRight(Vector2 edge)
    {
        var card = Box(Style.Ink1, Style.ButtonRadius);
        card.RoundCorners = edge == Corner.Left ? Corners.Right : Corners.Left;
        var toast = Build(card, new Padding(Space.Large, Space.Medium));
        toast.message.Wrapping();

        // The title fills the width of the card. Longer titles get a smaller font.
        toast.title.Shrinking().Stretching();

        // The pivot is at the opposite side, so that the card is outside the screen until it slides in. Its height follows its content.
        return toast.At(edge, 0, 0, SideWidth, 0).Pivoted(Vector2.One - edge).FittingContent(width: false);
    }

    /// <summary>Creates a toast for the top or bottom edge: a bar that is as wide as its text.</summary>
    /// <param name="shownAt">Vertical position of a visible notice, relative to the edge.</param>
    internal static Toast AtTopOrBottom(Vector2 edge, float shownAt)
    {
        var toast = Build(Box(Style.Ink1, Shape.Pill), new Padding(Space.Small, Space.Small, Space.Huge, Space.Small));
        toast.direction = Direction.Vertical;
        toast.targetPosForVerticalOnly = shownAt;

        // The pivot is at the opposite side, so that the bar is outside the screen until it slides in. Its size follows its content.
        return toast.At(edge, 0, 0, 0, 0).Pivoted(Vector2.One - edge).FittingContent();
    }

    private static Toast Build(Shape ground, Padding padding)
    {
        var toast = ground.Named("Toast").SceneObject.AddComponent<Toast>();
        toast.wrapper = ground.Rect;
        toast.group = ground.AddCanvasGroup();

        var disc = Box(Color.White, Shape.Pill).Sized(DiscSize, DiscSize);
        toast.icon = disc.Add(Icon("", 56, Style.OnPaper).Fill());
        toast.title = Text("", Style.SmallButton, Style.Text).WithoutMarkup();
        toast.message = Text("", Style.Body, Style.Text2).WithoutMarkup();
        var texts = Column(gap: 4, toast.title, toast.message).Sized(flexibleWidth: 1);
        ground.AsRow(gap: Space.Medium, disc, texts).Padded(padding);
        return toast;
    }

    protected override void AfterUpdate()
    {
        PlayNext();
        group.Alpha = IsCurrentStopped ? 0 : 1;
        group.BlocksRaycasts = !IsCurrentStopped;
    }

    /// <summary>Shows the next notice. While the game is paused, only notices that are animated in real time are shown.</summary>
    private void PlayNext()
    {
        if (toastInfos.Find(static info => info.independentUpdate || Clock.Scale > 0) is not { } next) return;

        // Wait for the end of the current notice. But if the pause has stopped it, show the next one instead, and the current one later.
        if (IsCurrentStopped) RequeueCurrent();
        else if (current != null) return;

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

    /// <summary>Returns the current notice to the start of the queue, so that it is shown again when the game continues.</summary>
    private void RequeueCurrent()
    {
        var (info, animation, hidden) = current!.Value;
        animation.Kill();
        wrapper.AnchoredPosition = hidden;
        current = null;
        toastInfos.Insert(0, info);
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
