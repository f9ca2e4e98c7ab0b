using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

public static partial class Widgets
{
    /// <summary>
    /// One line of text. Tags in it are interpreted, so use <see cref="WithoutMarkup"/> for texts that other people wrote.
    /// </summary>
    public static Label Text(string text = "", TextStyle? style = null, Color? color = null, TextAlign align = TextAlign.Left)
    {
        var label = Element<Label>("Text");
        label.Text = text;
        label.Color = color ?? Theme.Text;
        label.Align = align;
        label.VerticalAlign = VerticalAlign.Middle;
        label.RaycastTarget = false;
        label.OutlineColor = Style.Ink0;
        return label.Styled(style ?? Theme.BodyText);
    }

    /// <summary>The small heading of a section or a field.</summary>
    public static Label Caption(string text) => Text(text, Theme.CaptionText, Theme.MutedText);

    /// <param name="icon">A character of <see cref="GoogleIcons"/>.</param>
    public static Label Icon(string icon, float size, Color? color = null) =>
        Text(icon, new TextStyle(static () => Font.Icons, size), color, TextAlign.Center).Named("Icon").With(label => label.LineHeight = 1);

    public static Label Styled(this Label label, TextStyle style)
    {
        label.Font = style.Font();
        label.Size = style.Size;
        label.OutlineWidth = style.Size > 0 ? style.Edge / style.Size : 0;
        return label;
    }

    /// <summary>Shows tags as they are written, instead of interpreting them.</summary>
    public static Label WithoutMarkup(this Label label) => label.With(plain => plain.RichText = false);

    /// <summary>Shrinks the text if there is too little room, down to four fifths of its size. Then it ends in an ellipsis.</summary>
    public static Label Shrinking(this Label label)
    {
        label.AutoSize = true;
        label.MinSize = label.Size * 0.8f;
        label.Overflow = TextOverflow.CutEnd;
        return label;
    }

    /// <summary>Wraps the text at the width of its column. The lines of a centred text get about the same length.</summary>
    public static Label Wrapping(this Label label)
    {
        label.Wrap = true;
        label.EvenLines = label.Align == TextAlign.Center;
        label.VerticalAlign = VerticalAlign.Top;
        return label.Stretching();
    }

    /// <summary>For numbers that change: all digits are equally wide, so that the text doesn't jitter.</summary>
    public static Label WithEvenDigits(this Label label) => label.With(number => number.EvenDigits = true);

    /// <summary>Shows a text, or hides the label if the text is null or empty.</summary>
    public static void ShowText(this Label label, string? text)
    {
        label.Text = text ?? "";
        label.SceneObject.Active = label.Text.Length > 0;
    }
}
