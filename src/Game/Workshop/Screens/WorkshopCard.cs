/*
 * Builds an empty card first and fills it when Item is set: the texts appear at once, while the
 * picture is loaded in the background. A click passes the current item to the subscribers of
 * OnDownload, which do the actual work. Destroying the card cancels a pending load and frees the
 * picture.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Workshop;

/// <summary>Shows an item on the workshop page, with its picture, name and author.</summary>
public sealed class WorkshopCard : Card, IView
{
    private const int MaxTextLength = 100;

    private readonly CancellationTokenSource cancellation = new();
    private Image image = null!;
    private Label itemName = null!;
    private Label author = null!;
    private OldButton upload = null!;
    private WorkshopItem item = null!;

    public event Action<WorkshopItem>? OnDownload;

    public WorkshopItem Item
    {
        set
        {
            item = value;
            LoadPreview(image, value.PreviewUrl).Forget();
            // A missing name becomes an empty title instead of an exception.
            itemName.Text = (value.Name ?? "").Truncate(MaxTextLength).ToUpperInvariant();
            author.Text = $"By {value.AuthorName}".Truncate(MaxTextLength);
            UpdateUploadButton();
        }
    }

    /// <summary>Hides the upload button, because items are uploaded from the editor.</summary>
    public void UpdateUploadButton() => upload.SceneObject.Active = false;

    /// <summary>Loads the picture of the item. If there is none, the card stays black.</summary>
    public async Task LoadPreview(Image target, string? url)
    {
        // The card can be destroyed during the wait, so IsAlive is checked afterwards, before the
        // image is touched.
        if (await WorkshopPreview.Load(url, cancellation.Token) is not { } texture || !IsAlive) return;
        target.Texture = texture;
        // Build made the image black, so the colour must change together with the texture.
        target.Color = Color.White;
    }

    void IView.Build()
    {
        BuildCard(
            [
                Column(gap: 0,
                    itemName = Title().Sized(height: 52),
                    author = Text("", Style.Body, Style.OnPaper2).WithoutMarkup().Shrinking().Sized(height: 40)).Stretching(),
            ],
            upload = RoundButton(GoogleIcons.file_upload).At(Corner.TopRight, Space.Small, Space.Small, 88, 88));
        BarHeight = BigBar;
        image = BackgroundImage.Current;
        image.Color = Color.Black;
        // Reads the field at the time of the click, because no item is set yet while the card is
        // built.
        this.WithSound().WhenClicked(() => OnDownload?.Invoke(item));
    }

    protected override void OnDestroy()
    {
        cancellation.Cancel();
        // The loaded texture belongs to this card, so it is destroyed along with it.
        if (image.Texture is { } texture) DestroyNow(texture);
    }
}
