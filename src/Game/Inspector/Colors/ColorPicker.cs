/*
 * Keeps a wheel with a brightness slider, a hex text box and four number boxes in step on one
 * colour. Each input's handler turns its own content into a colour and passes it to Show through
 * one of the SetFrom methods, which skips the control that was edited. The sample of the new
 * colour holds the result that Value returns. Build must run before Value is used, because it
 * creates the controls.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>Edits a colour by wheel and brightness, as text, or as four numbers. It raises no event: its owner reads the result.</summary>
public sealed class ColorPicker : Component, IView, IUiBinding<Color>
{
    private const float WheelSize = 320;

    private readonly List<InputBox<int>> channels = [];
    private ColorWheel colorWheel = null!;
    private Slider brightnessSlider = null!;
    private InputBox colorString = null!;
    private ColorSwatch newColor = null!;
    private ColorSwatch oldColor = null!;

    public event Action<Color> OnValueChanged
    {
        add { }
        remove { }
    }

    public Color Value
    {
        get => newColor.Color;
        set
        {
            // Edits go through Show, which leaves this sample alone, so the starting colour stays
            // visible for comparison.
            oldColor.Color = value;
            SetFromNone(value);
        }
    }

    void IView.Build()
    {
        this.AsRow(gap: Space.Wide,
            Column(gap: Space.Small,
                colorWheel = Element<ColorWheel>().Sized(WheelSize, WheelSize),
                brightnessSlider = View<Slider>()).Sized(width: WheelSize),
            Column(gap: Space.Tiny,
                Row(
                    Column(gap: 4, Caption("OLD"), oldColor = Element<ColorSwatch>().Sized(height: 90)).Stretching(),
                    Column(gap: 4, Caption("NEW"), newColor = Element<ColorSwatch>().Sized(height: 90)).Stretching()),
                Spacer(),
                Channel("R"),
                Channel("G"),
                Channel("B"),
                Channel("A"),
                colorString = View<InputBox>()).Stretching().Sized(flexibleHeight: 1));

        var digits = colorString.AddValidator<FuncValidator>();
        digits.Func = text => text.Replace("0x", "").Replace("#", "").All(char.IsAsciiHexDigit);
        digits.Message = "Not a colour";
        colorString.OnValueChanged += text => SetFromHex(Extensions.hexToColor(text));
        colorWheel.OnValueChanged += SetFromWheel;
        brightnessSlider.FullFormat = "BRIGHTNESS {0:F2}";
        brightnessSlider.OnValueChanged += brightness =>
        {
            // The wheel keeps its hue and saturation here and raises no event, so the combined
            // colour is read back and shown on the next line.
            colorWheel.Brightness = brightness;
            SetFromWheel(colorWheel.Value);
        };
        Value = Color.White;
    }

    private RowLayout Channel(string letter)
    {
        var box = View<InputBox>();
        // The order of the Channel calls in Build fixes the indices: 0 to 3 are R, G, B and A, as
        // the handler below and Show expect.
        channels.Add(box.AsInt());
        box.AsInt().OnValueChanged += _ => SetFromNum(new Color(Fraction(0), Fraction(1), Fraction(2), Fraction(3)));
        return Row(gap: 0, Caption(letter).Sized(width: 30), box);

        // A channel beyond these limits could not be stored.
        float Fraction(int channel) => Math.Clamp(channels[channel].Value, 0, 255) / 255f;
    }

    /// <summary>This method and the next three show a colour in all controls except the one that it came from.</summary>
    private void SetFromNone(Color color) => Show(color, numbers: true, text: true, wheel: true);

    private void SetFromHex(Color color) => Show(color, numbers: true, text: false, wheel: true);

    /// <summary>
    /// Writing the colour back would lose the wheel's state: at brightness 0 it is black, which
    /// Hsv.Of turns into hue 0 and saturation 0.
    /// </summary>
    private void SetFromWheel(Color color) => Show(color, numbers: true, text: true, wheel: false);

    /// <summary>
    /// A typed 300 stays in its box, while the colour uses 255.
    /// </summary>
    private void SetFromNum(Color color) => Show(color, numbers: false, text: true, wheel: true);

    /// <summary>Shows a colour in the chosen controls, and always in the sample of the new colour.</summary>
    private void Show(Color color, bool numbers, bool text, bool wheel)
    {
        newColor.Color = color;
        if (text) colorString.Value = color.colorToHex();
        if (wheel)
        {
            colorWheel.Value = color;
            // Setting the wheel has just derived the brightness as the largest of r, g and b, so
            // (0.2, 0.4, 0.1) gives 0.4.
            brightnessSlider.Value = colorWheel.Brightness;
        }

        if (!numbers) return;
        // The cast cuts off decimals: 0.5 becomes 127.
        foreach (var (box, fraction) in channels.Zip([color.r, color.g, color.b, color.a])) box.Value = (int)(fraction * 255);
    }
}
