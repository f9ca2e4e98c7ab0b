using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>A row of a list. Formatters on it and its children show its value and state.</summary>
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

            // Must come last, because formatters may change the colours.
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

    /// <summary>Creates a row in the colours of the current theme, with the given content side by side.</summary>
    public static ListViewItem Create(params Component?[] content) => Create<ListViewItem>(content);

    public static T Create<T>(params Component?[] content) where T : ListViewItem, new()
    {
        using var hold = Waking.DeferAwake();
        var theme = UiTheme.Current;
        var face = Box(theme.Control, theme.FieldRadius).Named("Row");
        var row = face.SceneObject.AddComponent<T>();
        face.AsRow(theme.Gap, content).Padded(new Padding(theme.IsEditor ? Space.Small : Space.Medium, 0)).Sized(height: theme.RowHeight);
        var tint = TintStateFormatter.Attach<HighLightFormatter>(
            face, normal: theme.Control, highlighted: theme.Line, selected: theme.Chosen);
        tint.PressedColor = Color.Black;
        FocusRing.Attach(row, theme.FieldRadius);
        return row.WithSound("toggle");
    }

    /// <summary>Creates the default row: the value's text, and a check mark if it is chosen.</summary>
    public static ListViewItem WithText(Func<object?, string>? format = null)
    {
        var theme = UiTheme.Current;
        var check = Icon(GoogleIcons.check, theme.BodyText.Size * 1.3f);
        TintStateFormatter.Attach(check, normal: Color.Clear, highlighted: Color.Clear, selected: theme.OnChosen);
        return Create(ValueText(format, theme.IsEditor ? theme.BodyText : Style.SmallButton).Stretching(), check);
    }

    /// <summary>Creates a row with a check box, for lists with multiple selection.</summary>
    /// <param name="before">An element to the left of the text.</param>
    public static ListViewItem WithTickBox(Func<object?, string>? format = null, Component? before = null)
    {
        using var hold = Waking.DeferAwake();
        var theme = UiTheme.Current;
        var row = Create(before, ValueText(format, theme.IsEditor ? theme.BodyText : Style.SmallButton).Stretching());

        // The row and its text keep their colours. Only the check box, which isn't a part of the row yet, shows whether it is chosen.
        foreach (var tint in row.GetComponentsInChildren<TintStateFormatter>(includeInactive: true)) tint.IgnoresChoice = true;

        var boxSize = theme.IsEditor ? 28 : 48;
        var cornerRadius = boxSize / 4;
        var fill = Box(Color.Clear, cornerRadius).Fill();
        var check = Icon(GoogleIcons.check, boxSize * 0.85f).Fill();
        TintStateFormatter.Attach(fill, normal: Color.Clear, highlighted: Color.Clear, selected: theme.Chosen);
        TintStateFormatter.Attach(check, normal: Color.Clear, highlighted: Color.Clear, selected: theme.OnChosen);

        // The corners of the outline are slightly rounder than those of the fill. Otherwise, it would be visible around a filled box.
        var outline = Box(Color.Clear, cornerRadius + 1).Stroked(theme.Disabled, theme.Stroke);
        return row.Holds(outline.Sized(boxSize, boxSize).Holds(fill, check));
    }

    /// <summary>Creates a row of a <see cref="ListView.Choice"/>, which shows its rows side by side on a track.</summary>
    public static ListViewItem Segment(Func<object?, string>? format = null)
    {
        var theme = UiTheme.Current;
        var text = ValueText(format, theme.CaptionText, TextAlign.Center);
        text.GetComponent<TintStateFormatter>()!.DefaultColor = theme.MutedText;
        var row = Create(text);
        row.GetComponent<TintStateFormatter>()!.DefaultColor = theme.Field;
        row.GetComponent<RowLayout>()!.Aligned(Corner.Center).Padded(new Padding(theme.IsEditor ? Space.Tiny : Space.Small, 0));

        // By default, the row has the same corner radius as the editors' track. It lies inside the track, so its radius must be smaller.
        if (theme.IsEditor) row.GetComponent<Shape>()!.Radius = theme.FieldRadius - 2;

        // The row is as high as the track, and may be narrower than its text, which then shrinks.
        row.Sized(height: 0, flexibleWidth: 1, flexibleHeight: 1);
        row.GetComponent<LayoutElement>()!.MinWidth = 0;
        return row;
    }

    /// <summary>Creates a label that shows the row's value, in a colour that is readable in all of the row's states.</summary>
    public static Label ValueText(Func<object?, string>? format = null, TextStyle? style = null, TextAlign align = TextAlign.Left)
    {
        var label = Tinted(Text("", style, align: align).WithoutMarkup().Shrinking());
        var formatter = label.SceneObject.AddComponent<TextFormatter>();
        formatter.Format = format ?? formatter.Format;
        return label;
    }

    /// <summary>Gives a row's text or icon a colour that is readable in all of the row's states.</summary>
    public static Label Tinted(Label label)
    {
        var theme = UiTheme.Current;
        var tint = TintStateFormatter.Attach(label, normal: theme.Text, highlighted: theme.Text, selected: theme.OnChosen);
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
