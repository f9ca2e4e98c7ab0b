using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>A text that fills the room that is left. If it doesn't fit, it can be focused and scrolled by keys and gamepads.</summary>
public sealed class ScrollingText : Selectable, IView, IMoveHandler
{
    private const float Step = 72;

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
            view = Scroll(Column(label = Text("", Style.Row).Plain().Wrapping()).Padded(new Padding(0, 0, Space.Small, 0))).Fill());
        FocusRing.Attach(this, Space.Tiny);
    }

    public void OnMove(MoveEvent data)
    {
        var way = data.Direction switch { MoveDirection.Up => -Step, MoveDirection.Down => Step, _ => 0 };
        var wanted = Math.Clamp(view.Offset.y + way, 0, view.Hidden.y);
        data.Used = MathF.Abs(wanted - view.Offset.y) > 1;
        view.Offset = new Vector2(0, wanted);
    }

    protected override void Update() => Interactable = view.Hidden.y > 1;
}
