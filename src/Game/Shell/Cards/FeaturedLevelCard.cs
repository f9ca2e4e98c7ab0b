/*
 * Adds a title, an author line and a download badge to the basic card. Build creates the labels,
 * Setup fills them, and a click only raises OnDownload.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The card of a campaign that can be installed.</summary>
public sealed class FeaturedLevelCard : Card, IView
{
    private Label titleText = null!;
    private Label authorText = null!;

    public event Action? OnDownload;

    void IView.Build() => this.WithSound().BuildCard(
        [
            Column(gap: 0,
                titleText = Title().Sized(height: 52),
                authorText = Text("", Style.Body, Style.OnPaper2).WithoutMarkup().Shrinking().Sized(height: 40)).Stretching(),
        ],
        InCorner(Box(Color.White, Shape.Pill)).Holds(Icon(GoogleIcons.file_download, 60, Style.OnPaper).Fill()));

    public void Setup(Thumbnail? thumbnail, string title, string? author)
    {
        // Without a thumbnail, the picture stays as it was.
        if (thumbnail != null) BackgroundImage.Show(thumbnail);
        titleText.Text = title.ToUpperInvariant();
        authorText.ShowText(string.IsNullOrEmpty(author) ? null : "By " + author);
        // Must use the same test as the author line above, because the bar's height has to match
        // its content: 88 without an author, 128 with one. The setter also moves the picture's
        // lower edge.
        BarHeight = string.IsNullOrEmpty(author) ? SmallBar : BigBar;
    }

    protected override void Click(PointerEvent pointer)
    {
        base.Click(pointer);
        OnDownload?.Invoke();
    }
}
