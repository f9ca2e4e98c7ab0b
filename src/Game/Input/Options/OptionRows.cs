using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>The lines of option pages: a caption, and a control that is bound to its option.</summary>
public static class OptionRows
{
    private const float Height = 72;

    /// <summary>The width of a line in the narrowest column. In a wider one, caption and control share the rest.</summary>
    private const float MinLineWidth = 504;

    public static ColumnLayout Section(string title, params Component?[] lines) =>
        Panel(Column(gap: 0, [Caption(title).Sized(height: 60), .. lines])).Padded(new Padding(Space.Wide, 12, Space.Wide, 20));

    /// <param name="width">The smallest width of the control.</param>
    public static RowLayout Line(string caption, Component control, float width = 300) =>
        Row(gap: Space.Tiny,
            Text(caption).Shrinking().Sized(width: MinLineWidth - width, flexibleWidth: 1),
            control.Sized(width: width, flexibleWidth: 1)).Sized(height: Height);

    public static RowLayout Switch(string caption, PropertyBinding<bool> option) =>
        Row(Text(caption).Shrinking().Stretching(), View<SwitchToggle>().With(toggle => option.BindProperty(toggle))).Sized(height: Height);

    public static ListView Choice<T>(PropertyBinding<T> option, IEnumerable<T> values, Func<T, string>? format = null)
    {
        var choice = ListView.Choice(format is null ? null : value => format((T)value!));
        choice.As<T>().List.Value = values;
        option.BindProperty(choice.As<T>().Value);
        return choice;
    }

    /// <summary>Changes the option only when the slider is let go, since every change saves the settings.</summary>
    public static BWSlider Slider(PropertyBinding<float> option, float min, float max, float step, string format = "P0")
    {
        var slider = View<BWSlider>();
        slider.Min = min;
        slider.Max = max;
        slider.Step = step;
        slider.Format = format;
        slider.updateOnMouseUp = true;
        option.BindProperty(slider, skipEquals: true);
        return slider;
    }
}
