using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A button with an icon that stays pressed while it's on. Setting the value in code raises the event too.</summary>
public sealed class IconToggle : Button, IView, IUiBinding<bool>
{
    public Color backgroundOff = Color.White;
    public Color foregroundOff = Color.Black;
    public Color foregroundOn = Color.White;
    public Color backgroundOn = new(0, 0, 0, 0.78125f);

    private readonly UiTheme theme = UiTheme.Current;
    private Shape background = null!;
    private Label icon = null!;

    public event Action<bool>? OnValueChanged;

    public string Icon
    {
        get => icon.Text;
        set => icon.Text = value;
    }

    public bool Value
    {
        get;
        set
        {
            field = value;
            Repaint();
            OnValueChanged?.Invoke(value);
        }
    }

    public static IconToggle Create(string icon) => View<IconToggle>().With(toggle => toggle.Icon = icon);

    void IView.Build()
    {
        var size = theme.IsEditor ? new Vector2(56, 48) : new Vector2(80, 72);
        var radius = theme.IsEditor ? theme.ButtonRadius : Style.SmallButtonRadius;
        background = this.WithBackground(backgroundOff, radius).Sized(size.x, size.y, flexibleWidth: 0).GetComponent<Shape>()!;
        background.Rect.SizeDelta = size;
        this.Holds(icon = Widgets.Icon("", size.y * 0.66f).Fill());
        FocusRing.Attach(this, radius, theme.Lip);
        StateChanged += Repaint;
        this.WithSound("toggle").Repaint();
    }

    protected override void Click(PointerEvent pointer)
    {
        base.Click(pointer);
        Value = !Value;
    }

    /// <summary>Applies the colours, and moves the button down while it is on or pressed.</summary>
    private void Repaint()
    {
        var usable = State != SelectableState.Disabled;
        background.Color = !usable ? theme.Control : Value ? backgroundOn : backgroundOff;
        icon.Color = !usable ? theme.Disabled : Value ? foregroundOn : foregroundOff;

        // The button is white while it's off, and black while it's on. To stand out from the background, a white button needs an outline on
        // white dialogs, and a black one everywhere else.
        var isOnWhiteDialog = theme == UiTheme.Paper;
        var needsOutline = isOnWhiteDialog ? !Value : Value;
        background.Stroked(isOnWhiteDialog ? theme.Line : icon.Color, needsOutline ? theme.Stroke : 0);
        background.PressDepth = Value || State == SelectableState.Pressed ? theme.Lip : 0;

        // A disabled button looks flat, because its lip doesn't extend below its face.
        background.Lip = usable ? theme.Lip : background.PressDepth;
        background.LipColor = Style.LipOf(backgroundOff);
        icon.Rect.AnchoredPosition = new Vector2(0, -background.PressDepth);
    }
}
