using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Workshop;

/// <summary>One item on the workshop page: its picture above its name and author.</summary>
public sealed class WorkshopCard : Button, IView
{
    public const float BarHeight = 128;
    private const float PressSeconds = 0.2f;
    private const int LongestText = 100;

    private readonly CancellationTokenSource gone = new();
    private Image image = null!;
    private Label itemName = null!;
    private Label author = null!;
    private Shape transitionImage = null!;
    private OldButton upload = null!;
    private WorkshopItem item = null!;
    private HideShowAnimation touch = null!;
    private HideShowAnimation touchDown = null!;

    public event Action<WorkshopItem>? OnDownload;

    public WorkshopItem Item
    {
        set
        {
            item = value;
            LoadPreview(image, value.PreviewUrl).Forget();
            itemName.Text = (value.Name ?? "").Truncate(LongestText).ToUpperInvariant();
            author.Text = $"By {value.AuthorName}".Truncate(LongestText);
            UpdateUploadButton();
        }
    }

    /// <summary>Uploads begin in the editor.</summary>
    public void UpdateUploadButton() => upload.SceneObject.Active = false;

    public override void OnPointerDown(PointerEvent pointer)
    {
        base.OnPointerDown(pointer);
        touch.Show(animate: true);
        touchDown.Show(animate: true);
    }

    public override void OnPointerUp(PointerEvent pointer)
    {
        base.OnPointerUp(pointer);
        touch.Hide(animate: true);
        touchDown.Hide(animate: false);
    }

    void IView.Build()
    {
        this.Holds(
            Box(Style.Paper, Style.ButtonRadius).Fill().With(face => face.Lip = Style.Lip).With(face => face.LipColor = Style.PaperLip),
            image = Picture().Fill(bottom: BarHeight),
            Column(gap: 0,
                    itemName = Text("", Style.ButtonText, Style.OnPaper).Plain().Shrinking().Sized(height: 52),
                    author = Text("", Style.Body, Style.OnPaper2).Plain().Shrinking().Sized(height: 40))
                .AcrossBottom(Space.Small, BarHeight - 2 * Space.Small, margin: Space.Medium),
            upload = RoundButton(GoogleIcons.file_upload).At(Corner.TopRight, Space.Small, Space.Small, 88, 88),
            transitionImage = Box(Color.White.WithAlpha(0), Style.ButtonRadius).Fill());
        image.Color = Color.Black;
        image.Fit = ImageFit.Cover;
        image.Radius = Style.ButtonRadius;
        image.RoundCorners = Corners.Top;
        FocusRing.Attach(this, Style.ButtonRadius, Style.Lip);
        this.Sounding().Does(() => OnDownload?.Invoke(item));
    }

    protected override void Awake()
    {
        var shrink = Tween.Run(share => Transform.LocalScale = Vector3.One * (1 - 0.05f * share), PressSeconds).Eased(Ease.OutCubic);
        touch = new HideShowAnimation(shrink.For(this), independent: true);
        var flash = Tween.Sequence().AppendInterval(PressSeconds).Append(Flash(0, 1)).Append(Flash(1, 0));
        touchDown = new HideShowAnimation(flash.For(this), independent: true);
    }

    protected override void OnDestroy()
    {
        gone.Cancel();
        if (image.Texture is { } texture) DestroyNow(texture);
    }

    private Tween Flash(float from, float to) =>
        Tween.To(() => from, alpha => transitionImage.Color = Color.White.WithAlpha(alpha), to, PressSeconds).Eased(Ease.InCubic);

    /// <summary>Without a picture the card stays black.</summary>
    private async Task LoadPreview(Image target, string? url)
    {
        if (await WorkshopPreview.Load(url, gone.Token) is not { } texture || !IsAlive) return;
        target.Texture = texture;
        target.Color = Color.White;
    }
}
