using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A row of a list. The formatters on it draw its value and its state.</summary>
public class ListViewItem : Button
{
    /// <summary>Raised after the second click of a double click.</summary>
    public event Action? OnDoubleClick;

    public object? Value
    {
        get;
        set
        {
            field = value;
            ValueFormatter.Apply(this, value);

            // Comes last, because formatters may change the colours for the row's states.
            Repaint();
        }
    }

    public bool IsChosen
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Repaint();
        }
    }

    /// <summary>A row in the colours of the current theme, with the given content side by side.</summary>
    public static ListViewItem Create(params Component?[] content) => Create<ListViewItem>(content);

    public static T Create<T>(params Component?[] content) where T : ListViewItem, new()
    {
        using var hold = Waking.HoldBack();
        var theme = UiTheme.Current;
        var face = Box(theme.Control, theme.FieldRadius).Named("Row");
        var row = face.SceneObject.AddComponent<T>();
        face.AsRow(theme.Gap, content).Padded(new Padding(theme.IsWork ? Space.Small : Space.Medium, 0)).Sized(height: theme.RowHeight);
        TintStateFormatter.Attach<HighLightFormatter>(face, theme.Control, theme.Line, theme.Chosen).PressedColor = Color.Black;
        FocusRing.Attach(row, theme.FieldRadius);
        return row.WithSound("toggle");
    }

    /// <summary>The default row: the value's text, and a check mark if it is chosen.</summary>
    public static ListViewItem WithText(Func<object?, string>? format = null)
    {
        var theme = UiTheme.Current;
        var check = Icon(GoogleIcons.check, theme.BodyText.Size * 1.3f);
        TintStateFormatter.Attach(check, Color.Clear, Color.Clear, theme.OnChosen);
        return Create(ValueText(format, theme.IsWork ? theme.BodyText : Style.SmallButton).Stretching(), check);
    }

    /// <summary>A row for lists in which several can be chosen. Only its tick box shows whether it is chosen.</summary>
    /// <param name="before">Stands left of the text.</param>
    public static ListViewItem WithTickBox(Func<object?, string>? format = null, Component? before = null)
    {
        using var hold = Waking.HoldBack();
        var theme = UiTheme.Current;
        var row = Create(before, ValueText(format, theme.IsWork ? theme.BodyText : Style.SmallButton).Stretching());
        foreach (var tint in row.GetComponentsInChildren<TintStateFormatter>(includeInactive: true)) tint.IgnoresChoice = true;

        var size = theme.IsWork ? 28 : 48;
        var fill = Box(Color.Clear, size / 4).Fill();
        var check = Icon(GoogleIcons.check, size * 0.85f).Fill();
        TintStateFormatter.Attach(fill, Color.Clear, Color.Clear, theme.Chosen);
        TintStateFormatter.Attach(check, Color.Clear, Color.Clear, theme.OnChosen);
        return row.Holds(Box(Color.Clear, size / 4 + 1).Stroked(theme.Disabled, theme.Stroke).Sized(size, size).Holds(fill, check));
    }

    /// <summary>One of a few values that stand side by side, as <see cref="ListView.Choice"/> shows them.</summary>
    public static ListViewItem Segment(Func<object?, string>? format = null)
    {
        var theme = UiTheme.Current;
        var text = ValueText(format, theme.CaptionText, TextAlign.Center);
        text.GetComponent<TintStateFormatter>()!.DefaultColor = theme.Text2;
        var row = Create(text);
        row.GetComponent<TintStateFormatter>()!.DefaultColor = theme.Field;
        if (theme.IsWork) row.GetComponent<Shape>()!.Radius = theme.FieldRadius - 2;
        row.GetComponent<RowLayout>()!.Aligned(Corner.Center).Padded(new Padding(theme.IsWork ? Space.Tiny : Space.Small, 0));
        var layoutElement = row.Sized(height: 0, flexibleWidth: 1, flexibleHeight: 1).GetComponent<LayoutElement>()!;
        layoutElement.MinWidth = 0;
        return row;
    }

    /// <summary>A label that shows the row's value and stays readable in all of the row's states.</summary>
    public static Label ValueText(Func<object?, string>? format = null, TextStyle? style = null, TextAlign align = TextAlign.Left)
    {
        var label = Tinted(Text("", style, align: align).WithoutMarkup().Shrinking());
        var formatter = label.SceneObject.AddComponent<TextFormatter>();
        formatter.Format = format ?? formatter.Format;
        return label;
    }

    /// <summary>Keeps a row's text or icon readable in all of the row's states.</summary>
    public static Label Tinted(Label label)
    {
        var theme = UiTheme.Current;
        var tint = TintStateFormatter.Attach(label, theme.Text, theme.Text, theme.OnChosen);
        tint.PressedColor = Color.White;
        tint.DisabledColor = theme.Disabled;
        return label;
    }

    protected override void Click(PointerEvent pointer)
    {
        base.Click(pointer);
        if (pointer.ClickCount == 2) OnDoubleClick?.Invoke();
    }

    private void Repaint()
    {
        foreach (var tint in GetComponentsInChildren<TintStateFormatter>(includeInactive: true)) tint.Paint();
    }
}
