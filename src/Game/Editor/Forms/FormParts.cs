using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>Functions that create captions, lines, sections and columns, so that all forms of the editor have the same layout.</summary>
public static class FormParts
{
    /// <summary>Width of a dialog with a two-column form.</summary>
    public const int WideForm = 1240;

    /// <summary>Vertical gap between the lines of a form.</summary>
    public const float LineGap = 12;

    private const float CaptionWidth = 200;
    private const float HeadingHeight = 32;
    private const float HeadingHeightWithButtons = 52;

    /// <summary>Keeps the form at a distance from the dialog's scroll bar.</summary>
    private static readonly Padding margin = new(Space.Small, Space.Tiny);

    /// <summary>Creates a line with a caption and a control next to it.</summary>
    public static RowLayout FormLine(string caption, Component control, float captionWidth = CaptionWidth)
    {
        var height = UiTheme.Current.FieldHeight;
        var label = Caption(caption).WithoutMarkup().Shrinking().Sized(captionWidth, height, flexibleWidth: 0);
        return Row(label, Row(control).Stretching().With(row => row.GetComponent<LayoutElement>()!.MinHeight = height))
            .Aligned(Corner.TopLeft);
    }

    /// <summary>Creates a heading, with optional buttons next to it and the content below.</summary>
    public static ColumnLayout FormSection(string title, Component content, params Component[] buttons) => Column(
        Row([Text(title, UiTheme.Current.CaptionText).Stretching(), .. buttons])
            .Sized(height: buttons.Length > 0 ? HeadingHeightWithButtons : HeadingHeight),
        content);

    public static ColumnLayout FormColumn(params Component[] lines) => Column(LineGap, lines).Stretching();

    /// <summary>Adds the lines of a one-column form to a view, from top to bottom.</summary>
    public static ColumnLayout AsForm(this Component view, params Component[] lines) => view.AsColumn(LineGap, lines).Padded(margin);

    public static RowLayout AsWideForm(this Component view, ColumnLayout left, ColumnLayout right) =>
        view.AsRow(Space.Large, left, right).Aligned(Corner.TopLeft).Padded(margin);

    public static OldButton FormButton(string icon, string text) =>
        PushButton(icon, text, style: UiTheme.Current.CaptionText).Sized(height: 48, flexibleWidth: 1);

    /// <summary>Creates an input box that only accepts valid names for files and folders.</summary>
    public static InputBox FileNameBox() =>
        View<InputBox>().With(box => box.IgnoresOuterBlanks = true).Accepting(Utils.IsPlainName, "Not a file name");

    public static InputBox Accepting(this InputBox box, Func<string, bool> isValid, string errorText)
    {
        var check = box.AddValidator<FuncValidator>();
        check.Func = isValid;
        check.Message = errorText;
        return box;
    }

    public static string? TextOrNone(this InputBox box) => box.Value == "" ? null : box.Value;
}
