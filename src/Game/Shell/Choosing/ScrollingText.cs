using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>A text that takes the remaining height of its layout. If it doesn't fit, it can be focused and scrolled with keys.</summary>
public sealed class ScrollingText : Selectable, IView, IMoveHandler
{
    /// <summary>Distance that one key press scrolls.</summary>
    private const float Step = 72;

    /// <summary>Smaller distances can't be seen, and may be rounding errors.</summary>
    private const float MinScroll = 1;

    private ScrollView view = null!;
    private Label label = null!;

    public string Value
    {
        get => label.Text;
        set
        {
            label.Text = value;
            view.Offset = Vector2.Zero;
        }
    }

    void IView.Build()
    {
        this.Sized(flexibleHeight: 1).Holds(
            view = Scroll(Column(label = Text("", Style.Row).WithoutMarkup().Wrapping()).Padded(new Padding(0, 0, Space.Small, 0))).Fill());
        FocusRing.Attach(this, Space.Tiny);
    }

    public void OnMove(MoveEvent data)
    {
        var change = data.Direction switch { MoveDirection.Up => -Step, MoveDirection.Down => Step, _ => 0 };
        var offset = Math.Clamp(view.Offset.y + change, 0, view.MaxOffset.y);

        // At either end of the text, the key moves the focus instead.
        data.Used = MathF.Abs(offset - view.Offset.y) > MinScroll;
        view.Offset = new Vector2(0, offset);
    }

    protected override void Update() => Interactable = view.MaxOffset.y > MinScroll;
}
