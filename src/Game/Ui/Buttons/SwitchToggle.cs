/*
 * A click toggles Value, whose setter stores the value, calls Slide and then raises
 * OnValueChanged. Slide jumps or runs a tween, and both lead to ShowKnobAt, which records
 * knobPosition and derives the layout and colours from it. State changes call ShowKnobAt too, with
 * the position reached so far, so they repaint without ending a slide. Build must have created the
 * shapes before any of this runs.
 */
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A switch with a knob that slides. Setting the value in code raises the event too.</summary>
public sealed class SwitchToggle : Button, IView, IUiBinding<bool>
{
    private const float SlideSeconds = 0.2f;
    private const float KnobToSwitchHeight = 5f / 7;

    private readonly UiTheme theme = UiTheme.Current;
    private Shape face = null!;
    private Shape knob = null!;
    private Label check = null!;
    private Tween? transition;
    private bool mayAnimate;

    /// <summary>From 0 (off) to 1 (on).</summary>
    private float knobPosition;

    public event Action<bool>? OnValueChanged;

    public RectTransform Button => knob.Rect;

    public bool Value
    {
        get;
        // Old and new aren't compared, so setting the present value again still raises the event.
        set
        {
            field = value;
            Slide(animate: mayAnimate && Running);
            OnValueChanged?.Invoke(value);
        }
    }

    void IView.Build()
    {
        var height = theme.IsEditor ? 36 : 56;
        face = this.WithBackground(theme.Field, Shape.Pill).Sized(2 * height, height, flexibleWidth: 0).GetComponent<Shape>()!;
        face.Rect.SizeDelta = new Vector2(2 * height, height);
        this.Holds((knob = Box(theme.MutedText, Shape.Pill)).Holds(check = Icon(GoogleIcons.check, 0).Fill()));
        FocusRing.Attach(this, Shape.Pill);
        StateChanged += () => ShowKnobAt(knobPosition);
        this.WithSound("switch").ShowKnobAt(0);
    }

    /// <summary>Enables the animation after the first frame. Switches that are set while a page opens must not move.</summary>
    protected override void Start() => After(Wait.EndOfFrame, () => mayAnimate = true);

    /// <summary>
    /// The knob's size and range depend on the rect, so a resize ends a slide at its target.
    /// </summary>
    protected override void OnRectChanged() => Slide(animate: false);

    protected override void Click(PointerEvent pointer)
    {
        // Lets a click slide the knob even before the callback from Start has run.
        mayAnimate = true;
        // OnClick handlers still see the old Value, because it flips only afterwards.
        base.Click(pointer);
        Value = !Value;
    }

    private void Slide(bool animate)
    {
        // Two tweens would both write knobPosition. The new one starts where the old one stopped.
        transition?.Kill();
        var target = Value ? 1f : 0f;
        if (!animate || knobPosition == target) ShowKnobAt(target);
        else transition = Tween.To(() => knobPosition, ShowKnobAt, target, SlideSeconds)
            .Eased(Ease.OutQuad).On(TweenClock.Real).OwnedBy(this);
    }

    /// <summary>Places the knob between off (0) and on (1), and blends the colours of these two states accordingly.</summary>
    private void ShowKnobAt(float position)
    {
        knobPosition = position;
        var size = face.Rect.Size;
        var diameter = size.y * KnobToSwitchHeight;
        // For a face of 112 by 56, the diameter is 40 and the margin 8, so x runs from 8 to 64.
        var minX = (size.y - diameter) / 2;
        var maxX = size.x - diameter - minX;
        knob.At(Corner.Left, float.Lerp(minX, maxX, knobPosition), 0, diameter, diameter);
        check.Size = diameter * 0.8f;

        var usable = State != SelectableState.Disabled;
        var isHovered = State == SelectableState.Highlighted && !HasFocus;
        var faceWhenOff = isHovered ? theme.Line : theme.Field;
        var outlineWhenOff = usable ? theme.Disabled : theme.Line;
        var knobWhenOff = usable ? theme.MutedText : theme.MutedText.WithAlpha(0.4f);
        var faceWhenOn = usable ? theme.Chosen : theme.Disabled;
        face.Color = Color.Lerp(faceWhenOff, faceWhenOn, knobPosition);
        // At position 1 the outline has the face's colour, so it can't be told from it.
        face.Stroked(Color.Lerp(outlineWhenOff, faceWhenOn, knobPosition), theme.Stroke);
        knob.Color = Color.Lerp(knobWhenOff, theme.OnChosen, knobPosition);
        check.Color = faceWhenOn.WithAlpha(knobPosition);
    }
}
