using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>An entry of the error console: an icon for its severity, its message, and the details, which a click shows or hides.</summary>
public sealed class ErrorConsoleItemFormatter : ValueFormatter
{
    private Label icon = null!;
    private Label message = null!;
    private Label detail = null!;
    private Log? shownLog;

    /// <summary>Makes a row as high as its texts, whose details appear and disappear with each click.</summary>
    public static ListViewItem MakeRow()
    {
        var theme = UiTheme.Current;
        var textStyle = theme.IsWork ? theme.FieldText : Style.Body;
        var lineHeight = textStyle.Size * 1.375f;
        var icon = Icon("", lineHeight * 0.9f).Sized(lineHeight, lineHeight);
        var message = Text("", textStyle).WithoutMarkup().Wrapping();
        var detail = Text("", textStyle with { Size = theme.CaptionText.Size }, theme.Text2).WithoutMarkup().Wrapping().Hidden();
        var row = ListViewItem.Create(icon, Column(gap: Space.Tiny, message, detail).Stretching());
        row.GetComponent<RowLayout>()!.Aligned(Corner.TopLeft).Padded(theme.IsWork ? Space.Tiny : Space.Small);

        // Instead of the default, fixed height, the row gets the height of its texts.
        row.Sized(height: 0).GetComponent<LayoutElement>()!.PreferredHeight = -1;
        row.GetComponent<TintStateFormatter>()!.With(background => background.PressedColor = null).IgnoresChoice = true;

        var formatter = row.SceneObject.AddComponent<ErrorConsoleItemFormatter>();
        formatter.icon = icon;
        formatter.message = message;
        formatter.detail = detail;
        return row.WhenClicked(() => detail.SceneObject.Active = !detail.SceneObject.Active);
    }

    public override void OnValueChanged(object? value)
    {
        if (value is not Log log || ReferenceEquals(log, shownLog)) return;
        shownLog = log;
        (icon.Text, icon.Color) = LookOf(log.Severity);
        message.Text = log.Message?.ToUpperInvariant() ?? "";
        detail.Hidden().Text = log.Exception?.ToUpperInvariant() ?? "";
    }

    private static (string Glyph, Color Color) LookOf(Log.SeverityType logSeverity) => logSeverity switch
    {
        Log.SeverityType.None => ("", Color.White),
        Log.SeverityType.Info => (GoogleIcons.info, Color.White),
        Log.SeverityType.Warning => (GoogleIcons.warning, Color.Rgb(0xFFB347)),
        Log.SeverityType.Error => (GoogleIcons.error, Style.DangerText),
        _ => throw new ArgumentOutOfRangeException(nameof(logSeverity), logSeverity, null),
    };
}
