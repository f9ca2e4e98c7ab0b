using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>A row of the error console, with an icon for the severity, the message, and details that a click shows or hides.</summary>
public sealed class ErrorConsoleItemFormatter : ValueFormatter
{
    private Label icon = null!;
    private Label message = null!;
    private Label detail = null!;
    private Log? shownLog;

    /// <summary>Creates a row that is as high as its texts.</summary>
    public static ListViewItem MakeRow()
    {
        const float relativeLineHeight = 1.375f;
        var theme = UiTheme.Current;
        var textStyle = theme.IsEditor ? theme.FieldText : Style.Body;
        var lineHeight = textStyle.Size * relativeLineHeight;
        var iconSize = lineHeight * 0.9f;
        var icon = Icon("", iconSize).Sized(lineHeight, lineHeight);
        var message = Text("", textStyle).WithoutMarkup().Wrapping();
        var detail = Text("", textStyle with { Size = theme.CaptionText.Size }, theme.MutedText).WithoutMarkup().Wrapping().Hidden();
        var row = ListViewItem.Create(icon, Column(gap: Space.Tiny, message, detail).Stretching());
        row.GetComponent<RowLayout>()!.Aligned(Corner.TopLeft).Padded(theme.IsEditor ? Space.Tiny : Space.Small);

        // List rows have a fixed height by default. Remove it (-1 means unset), so that the row is as high as its texts.
        var layout = row.GetComponent<LayoutElement>()!;
        layout.MinHeight = 0;
        layout.PreferredHeight = -1;

        // The row has no special colour while it is pressed or chosen, since a click only shows or hides the details.
        var background = row.GetComponent<TintStateFormatter>()!;
        background.PressedColor = null;
        background.IgnoresChoice = true;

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
