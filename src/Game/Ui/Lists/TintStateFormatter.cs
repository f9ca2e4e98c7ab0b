using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>Colours the graphic on the same object, depending on the state of the control or row around it.</summary>
public class TintStateFormatter : ValueFormatter
{
    private Selectable? control;

    public Color DefaultColor { get; set => SetAndPaint(ref field, value); } = Color.White;

    /// <summary>For a control that is under the pointer or has the focus.</summary>
    public Color HighlightedColor { get; set => SetAndPaint(ref field, value); } = Color.White;

    /// <summary>For a chosen row. It takes precedence over all other colours.</summary>
    public Color SelectedColor { get; set => SetAndPaint(ref field, value); } = Color.White;

    /// <summary>If null, the highlighted colour is used.</summary>
    public Color? PressedColor { get; set => SetAndPaint(ref field, value); }

    /// <summary>If null, the default colour is used.</summary>
    public Color? DisabledColor { get; set => SetAndPaint(ref field, value); }

    /// <summary>Whether to ignore <see cref="SelectedColor"/>, for example because a check box shows that the row is chosen.</summary>
    public bool IgnoresChoice { get; set => SetAndPaint(ref field, value); }

    /// <summary>Adds a formatter with these three colours to a graphic, and returns the formatter.</summary>
    public static TintStateFormatter Attach(Graphic graphic, Color normal, Color highlighted, Color selected) =>
        Attach<TintStateFormatter>(graphic, normal, highlighted, selected);

    public static T Attach<T>(Graphic graphic, Color normal, Color highlighted, Color selected) where T : TintStateFormatter, new()
    {
        var tint = graphic.SceneObject.AddComponent<T>();
        tint.DefaultColor = normal;
        tint.HighlightedColor = highlighted;
        tint.SelectedColor = selected;
        return tint;
    }

    /// <summary>Sets the colour of the graphic to that of the control's current state.</summary>
    public void Paint()
    {
        if (GetComponent<Graphic>() is not { } graphic) return;

        // The field is still null before Awake().
        var owner = control ?? GetComponentInParent<Selectable>();
        var isChosen = owner is ListViewItem { IsChosen: true };
        if (isChosen && !IgnoresChoice)
        {
            graphic.Color = SelectedColor;
            return;
        }

        graphic.Color = owner?.State switch
        {
            SelectableState.Highlighted => HighlightedColor,
            SelectableState.Pressed => PressedColor ?? HighlightedColor,
            SelectableState.Disabled => DisabledColor ?? DefaultColor,
            _ => DefaultColor,
        };
    }

    protected override void Awake()
    {
        control = GetComponentInParent<Selectable>();
        if (control is not null) control.StateChanged += Paint;
        Paint();
    }

    private void SetAndPaint<T>(ref T field, T value)
    {
        field = value;
        Paint();
    }
}
