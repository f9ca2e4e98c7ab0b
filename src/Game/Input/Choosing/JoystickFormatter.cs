using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>Shows where an on-screen joystick is: the list row is a small picture of the screen, with the joystick in one corner.</summary>
public sealed class JoystickFormatter : ValueFormatter
{
    private const float Size = 88;

    /// <summary>Distance of the joystick from the two nearest edges.</summary>
    public float offset = 20;

    /// <summary>Creates a row for the list in which the player chooses the joystick's corner of the screen.</summary>
    public static ListViewItem MakeRow()
    {
        var theme = UiTheme.Current;
        var knob = Box(theme.Text, Shape.Pill).At(Corner.Center, 0, 0, Size / 2, Size / 2);
        var ring = Box(Color.Clear, Shape.Pill).Stroked(theme.Disabled, theme.Stroke).At(Corner.Center, 0, 0, Size, Size).Holds(knob);
        TintStateFormatter.Attach(knob, normal: theme.MutedText, highlighted: theme.Text, selected: theme.OnChosen);
        ring.OutsideLayout().SceneObject.AddComponent<JoystickFormatter>();
        return ListViewItem.Create(ring);
    }

    public static Vector2 CornerOf(ScreenPosition position) => position switch
    {
        ScreenPosition.TopLeft => Corner.TopLeft,
        ScreenPosition.TopRight => Corner.TopRight,
        ScreenPosition.BottomLeft => Corner.BottomLeft,
        ScreenPosition.BottomRight => Corner.BottomRight,
        _ => throw new ArgumentOutOfRangeException(nameof(position), position, "That is no corner."),
    };

    public override void OnValueChanged(object? value) =>
        this.At(CornerOf(value as ScreenPosition? ?? ScreenPosition.None), offset, offset, Size, Size);
}
