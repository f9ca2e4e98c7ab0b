using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>Colours the graphic that it sits on by the state of the control or row that it is a part of.</summary>
public class TintStateFormatter : ValueFormatter
{
    private Selectable? control;

    public Color DefaultColor { get; set => Change(ref field, value); } = Color.White;

    /// <summary>Under the pointer, or reached by keys or a gamepad.</summary>
    public Color HighlightedColor { get; set => Change(ref field, value); } = Color.White;

    /// <summary>Of a chosen row; it wins over all others.</summary>
    public Color SelectedColor { get; set => Change(ref field, value); } = Color.White;

    /// <summary>None leaves it highlighted.</summary>
    public Color? PressedColor { get; set => Change(ref field, value); }

    /// <summary>None leaves it as it is by default.</summary>
    public Color? DisabledColor { get; set => Change(ref field, value); }

    /// <summary>For the parts of a row that shows in another way that it is chosen.</summary>
    public bool IgnoresChoice { get; set => Change(ref field, value); }

    /// <summary>Gives a graphic its three colours, and returns what keeps them.</summary>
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

    public void Paint()
    {
        if (GetComponent<Graphic>() is not { } graphic) return;
        var owner = control ?? GetComponentInParent<Selectable>();
        graphic.Color = !IgnoresChoice && owner is ListViewItem { IsChosen: true } ? SelectedColor : owner?.State switch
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

    private void Change<T>(ref T field, T value)
    {
        field = value;
        Paint();
    }
}
