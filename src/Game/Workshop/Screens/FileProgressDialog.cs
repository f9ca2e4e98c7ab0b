/*
 * Builds a centred panel with a message, a progress bar, two captions and a cancel button, which
 * the owner then drives through write-mostly properties. Progress and TotalBytes both end in
 * UpdateTexts, which computes the byte caption from the bar's value and the stored total, so they
 * may be set in either order. Cancel is stored as the overlay's EscapeAction, which the button
 * also invokes.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Workshop;

/// <summary>Covers the screen and shows the progress while files are downloaded or packed.</summary>
public sealed class FileProgressDialog : Overlay, IView
{
    private const int MaxNameLength = 20;

    private Label message = null!;
    private ProgressBar progressBar = null!;
    private RowLayout texts = null!;
    private Label leftText = null!;
    private Label rightText = null!;
    private OldButton cancelButton = null!;
    private long totalBytes;

    public string Message
    {
        get => message.Text;
        set => message.Text = value;
    }

    /// <summary>From 0 to 1.</summary>
    public double Progress
    {
        set
        {
            progressBar.Value = (float)value;
            UpdateTexts();
        }
    }

    /// <summary>Size of all files, or 0 if it is unknown.</summary>
    public long TotalBytes
    {
        set
        {
            totalBytes = value;
            UpdateTexts();
        }
    }

    public string FileName
    {
        set => leftText.Text = value.TruncateLast(MaxNameLength);
    }

    /// <summary>Called for the cancel button, Escape and a gamepad's back button. The cancel button is hidden if this is null.</summary>
    public Action? Cancel
    {
        set
        {
            // The button looks this action up at each click, so replacing it here needs no new
            // click handler.
            EscapeAction = value;
            cancelButton.SceneObject.Active = value is not null;
        }
    }

    /// <summary>
    /// Shifting drops the remainder, so sizes are rounded down: 2047 bytes give "1KB" and 1,048,575
    /// bytes give "1023KB".
    /// </summary>
    public static string formatBytes(long bytes) => bytes switch
    {
        < 1 << 10 => $"{bytes}B",
        < 1 << 20 => $"{bytes >> 10}KB",
        < 1 << 30 => $"{bytes >> 20}MB",
        _ => $"{bytes >> 30}GB",
    };

    void IView.Build()
    {
        var theme = UiTheme.Current.IsEditor ? UiTheme.Editor : UiTheme.Paper;
        var width = theme.IsEditor ? 520 : 720;
        // Stays in effect until the method returns, so it covers the creation of the whole panel.
        using var usage = theme.MakeCurrent();
        Cover(UiLayer.Dialog, Style.Ink0.WithAlpha(0.72f),
            Column(gap: theme.Gap,
                    message = Text("", theme.ButtonText, align: TextAlign.Center).Sized(height: theme.ButtonText.Size * 1.5f),
                    progressBar = View<ProgressBar>(),
                    texts = Row(
                        leftText = Text("", theme.CaptionText, theme.MutedText).WithoutMarkup().Shrinking().Stretching(),
                        rightText = Text("", theme.CaptionText, theme.MutedText).WithEvenDigits()).Hidden(),
                    cancelButton = PushButton(GoogleIcons.close, "CANCEL", ButtonLook.Dark)
                        .WhenClicked(() => EscapeAction?.Invoke()).Hidden())
                .Padded(Space.Large).WithBackground(theme.IsEditor ? theme.Panel : theme.Ground, theme.PanelRadius)
                .At(Corner.Center, 0, 0, width, 0).FittingContent(width: false));
    }

    private void UpdateTexts()
    {
        // The cast to double avoids a float product, which has too few digits for large byte
        // counts. A value of 0.25 with 8,388,608 bytes gives 2,097,152, shown as "2MB/8MB".
        var doneBytes = (long)((double)progressBar.Value * totalBytes);
        rightText.Text = $"{formatBytes(doneBytes)}/{formatBytes(totalBytes)}";
        // Without a known total, the row with the file name is hidden too.
        texts.SceneObject.Active = totalBytes != 0;
    }
}
