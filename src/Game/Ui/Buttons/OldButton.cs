using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>The standard button, despite its name: a raised block with an icon and a text. It moves down while it is pressed.</summary>
public class OldButton : Button
{
    private const float PressSeconds = 0.06f;

    /// <summary>The size of the icon relative to the text.</summary>
    private const float IconToTextSize = 1.35f;

    /// <summary>The button's surface.</summary>
    public Shape? Face;

    /// <summary>Contains the labels, and moves down together with the surface.</summary>
    public RowLayout? Content;
    public Label? TextLabel;
    public Label? IconLabel;

    public Color BackgroundDisabled = Style.Ink2;
    public Color ForegroundDisabled = Style.Ink4;

    [Stored] private Color backgroundOff = Color.White;
    [Stored] private Color foregroundOff = Color.Black;
    [Stored] private Color backgroundOn = new(0, 0, 0, 0.78125f);
    [Stored] private Color foregroundOn = Color.White;
    [Stored] private float depth;
    private Tween? pressAnimation;

    /// <summary>Raised after <see cref="Button.OnClick"/>.</summary>
    public event Action<PointerEvent>? OnClickEvent;

    public string? Text
    {
        get => TextLabel?.Text;
        set => TextLabel?.ShowText(value);
    }

    /// <summary>A character of the icon font.</summary>
    public string? Icon
    {
        get => IconLabel?.Text;
        set => IconLabel?.ShowText(value);
    }

    public float IconSize
    {
        get => IconLabel is { } label ? label.Size : 0;
        set
        {
            if (IconLabel is { } label) label.Size = value;
        }
    }

    /// <summary>The colours while the button isn't pressed. Changes are visible at once.</summary>
    public Color BackgroundOff
    {
        get => backgroundOff;
        set => SetAndRepaint(ref backgroundOff, value);
    }

    public Color ForegroundOff
    {
        get => foregroundOff;
        set => SetAndRepaint(ref foregroundOff, value);
    }

    /// <summary>The colours while the button is pressed.</summary>
    public Color BackgroundOn
    {
        get => backgroundOn;
        set => SetAndRepaint(ref backgroundOn, value);
    }

    public Color ForegroundOn
    {
        get => foregroundOn;
        set => SetAndRepaint(ref foregroundOn, value);
    }

    /// <summary>The height of the raised edge below the surface. The button moves down by this distance when it is pressed.</summary>
    public float Depth
    {
        get => depth;
        set
        {
            SetAndRepaint(ref depth, value);
            if (GetComponentInChildren<FocusRing>(includeInactive: true) is { } ring) ring.Lip = value;
        }
    }

    /// <summary>Makes a button with an icon beside its text. Either of them can be null.</summary>
    internal static T Create<T>(string? icon, string? text, ButtonLook look, TextStyle style, float radius) where T : OldButton, new()
    {
        using var hold = Waking.DeferAwake();
        var theme = UiTheme.Current;
        var face = Box(look.Background, radius).Named(text ?? "Button");
        var button = face.SceneObject.AddComponent<T>();
        button.Face = face;
        button.IconLabel = Widgets.Icon("", style.Size * IconToTextSize);
        button.TextLabel = Widgets.Text("", style, align: TextAlign.Center).WithoutMarkup().Shrinking();
        button.Content = Row(gap: style.Size * 0.5f, button.IconLabel, button.TextLabel);
        face.AsRow(gap: 0, button.Content).Aligned(Corner.Center)
            .Padded(new Padding(theme.IsEditor ? Space.Small : Space.Wide, 0)).Sized(height: theme.ButtonHeight);

        // These properties hide the labels if the values are null.
        button.Icon = icon;
        button.Text = text;
        button.BackgroundDisabled = theme.Control;
        button.ForegroundDisabled = theme.Disabled;
        button.Depth = theme.Lip;
        look.Apply(button);

        // A button in the colour of its background needs an outline.
        if (look.Background == theme.Ground) face.Stroked(theme.Line, theme.Stroke);
        FocusRing.Attach(button, radius, theme.Lip);
        return button.WithSound();
    }

    protected override void Awake()
    {
        StateChanged += Repaint;
        Repaint();
    }

    protected override void Click(PointerEvent pointer)
    {
        base.Click(pointer);
        OnClickEvent?.Invoke(pointer);
    }

    private void SetAndRepaint<T>(ref T field, T value)
    {
        field = value;
        Repaint();
    }

    /// <summary>Applies the colours of the present state.</summary>
    internal void Repaint()
    {
        var (background, foreground) = State switch
        {
            SelectableState.Disabled => (BackgroundDisabled, ForegroundDisabled),
            SelectableState.Pressed => (backgroundOn, foregroundOn),
            SelectableState.Highlighted => (Style.Highlighted(backgroundOff), foregroundOff),
            _ => (backgroundOff, foregroundOff),
        };
        if (Face is { } face)
        {
            face.Color = background;
            face.Lip = State == SelectableState.Disabled ? 0 : depth;
            face.LipColor = Style.LipOf(background);
        }

        if (TextLabel is { } text) text.Color = foreground;
        if (IconLabel is { } icon) icon.Color = foreground;
        AnimatePressDepth(State == SelectableState.Pressed ? depth : 0);
    }

    private void AnimatePressDepth(float target)
    {
        // Kill it before the return: after a press and release in one frame, the face hasn't moved yet, but the animation would go on.
        pressAnimation?.Kill();
        if (Face is not { } face || face.PressDepth == target) return;
        if (!Running) SetPressDepth(target);
        else pressAnimation = Tween.To(() => face.PressDepth, SetPressDepth, target, PressSeconds)
            .Eased(Ease.Linear).On(TweenClock.Real).OwnedBy(this);
    }

    private void SetPressDepth(float distance)
    {
        Face!.PressDepth = distance;

        // The content is centred, so it moves down by half of the padding above it.
        if (Content is { } content) content.Padding = new Padding(0, distance * 2, 0, 0);
    }
}
