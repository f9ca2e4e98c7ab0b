using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A switch with a knob that slides. Setting the value in code raises the event too.</summary>
public sealed class SwitchToggle : Button, IView, IUiBinding<bool>
{
    private const float SlideSeconds = 0.2f;
    private const float KnobOfHeight = 5f / 7;

    private readonly UiTheme look = UiTheme.Current;
    private Shape face = null!;
    private Shape knob = null!;
    private Label check = null!;
    private Tween? transition;
    private bool seen;

    /// <summary>Where the knob is, from 0 for off to 1 for on.</summary>
    private float way;

    public event Action<bool>? OnValueChanged;

    public RectTransform Button => knob.Rect;

    public bool Value
    {
        get;
        set
        {
            field = value;
            Slide(animate: seen && Running);
            OnValueChanged?.Invoke(value);
        }
    }

    void IView.Build()
    {
        var height = look.IsWork ? 36 : 56;
        face = this.Backed(look.Field, Shape.Pill).Sized(2 * height, height, flexibleWidth: 0).GetComponent<Shape>()!;
        face.Rect.SizeDelta = new Vector2(2 * height, height);
        this.Holds((knob = Box(look.Text2, Shape.Pill)).Holds(check = Icon(GoogleIcons.check, 0).Fill()));
        FocusRing.Attach(this, Shape.Pill);
        StateChanged += () => Show(way);
        this.Sounding("switch").Show(0);
    }

    /// <summary>The knob slides only from the end of the first frame on, so that a page opens with its switches in place.</summary>
    protected override void Start() => After(Wait.EndOfFrame, () => seen = true);

    protected override void OnRectChanged() => Slide(animate: false);

    protected override void Click(PointerEvent pointer)
    {
        seen = true;
        base.Click(pointer);
        Value = !Value;
    }

    private void Slide(bool animate)
    {
        transition?.Kill();
        var target = Value ? 1f : 0f;
        if (!animate || way == target) Show(target);
        else transition = Tween.To(() => way, Show, target, SlideSeconds).Eased(Ease.OutQuad).On(TweenClock.Real).For(this);
    }

    private void Show(float to)
    {
        way = to;
        var size = face.Rect.Size;
        var diameter = size.y * KnobOfHeight;
        var minXpos = (size.y - diameter) / 2;
        var maxXpos = size.x - diameter - minXpos;
        knob.At(Corner.Left, float.Lerp(minXpos, maxXpos, way), 0, diameter, diameter);
        check.Size = diameter * 0.8f;

        var usable = State != SelectableState.Disabled;
        var lit = usable ? look.Chosen : look.Disabled;
        face.Color = Color.Lerp(State == SelectableState.Highlighted && !HasFocus ? look.Line : look.Field, lit, way);
        face.Stroked(Color.Lerp(usable ? look.Disabled : look.Line, lit, way), look.Stroke);
        knob.Color = Color.Lerp(usable ? look.Text2 : look.Text2.WithAlpha(0.4f), look.OnChosen, way);
        check.Color = lit.WithAlpha(way);
    }
}
