using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Shows a thumbnail, or several that push each other out in turn. Only those on the screen are read and moved.</summary>
public sealed class Slideshow : Component, IView
{
    private const float Interval = 5;
    private const float SlideSeconds = 0.4f;

    private IReadOnlyList<Thumbnail> thumbnails = [];
    private Image next = null!;
    private int thumbnailIndex;
    private double nextSlideTime;
    private bool isLaidOut;

    /// <summary>Whether there is nothing left to read or to move.</summary>
    private bool isFinished = true;

    /// <summary>The picture that is seen between two slides.</summary>
    public Image Current { get; private set; } = null!;

    public bool Grey
    {
        set => Current.Greyscale = next.Greyscale = value ? 1 : 0;
    }

    private bool IsSliding => next.SceneObject.Active;

    /// <summary>Whether the picture is on the screen, or not further away from it than its own size.</summary>
    private bool IsNearScreen
    {
        get
        {
            var area = Neighbours.PixelAreaOf(this.Rect());
            return area.XMax > -area.width && area.XMin < Screen.Width + area.width
                && area.YMax > -area.height && area.YMin < Screen.Height + area.height;
        }
    }

    void IView.Build()
    {
        SceneObject.AddComponent<Mask>().Enabled = false;
        this.Holds(Current = MakeImage(), next = MakeImage().Hidden());
    }

    private static Image MakeImage() => Picture().Fill().With(image =>
    {
        image.Fit = ImageFit.Cover;
        image.Color = Style.Ink3;
    });

    /// <summary>Rounds the picture's corners where its card or panel has round ones.</summary>
    public Slideshow Rounded(float radius, Corners corners = Corners.All)
    {
        Current.Radius = GetComponent<Mask>()!.Radius = radius;
        Current.RoundCorners = corners;
        return this;
    }

    public void Show(params IReadOnlyList<Thumbnail> pictures)
    {
        thumbnails = pictures;
        thumbnailIndex = 0;
        isFinished = pictures.Count == 0;
        if (pictures.Count > 0) SetPicture(Current, pictures[0]);
    }

    /// <summary><see cref="IsNearScreen"/> is right only after the first frame, when the layout has placed the picture.</summary>
    protected override void OnEnable() => After(Wait.EndOfFrame, () => isLaidOut = true);

    /// <summary>Asks for the pictures that are needed next, and begins to slide when it is time.</summary>
    protected override void Update()
    {
        if (isFinished || !isLaidOut || IsSliding || !IsNearScreen) return;
        if (!TryShow(Current, thumbnailIndex)) return;

        isFinished = thumbnails.Count == 1;
        if (isFinished) return;
        var isNextReady = TryShow(next, thumbnailIndex + 1);
        if (isNextReady && Clock.RealTime >= nextSlideTime) StartSlide();
    }

    /// <summary>Returns false while the picture is still being read in the background.</summary>
    private bool TryShow(Image image, int index)
    {
        var thumbnail = thumbnails[index % thumbnails.Count];
        thumbnail.Request();
        if (!thumbnail.IsRead) return false;
        SetPicture(image, thumbnail);
        return true;
    }

    private static void SetPicture(Image image, Thumbnail thumbnail)
    {
        image.Texture = thumbnail.Texture;
        image.Color = image.Texture is null ? thumbnail.PlaceholderColor : Color.White;
    }

    private void StartSlide()
    {
        nextSlideTime = Clock.RealTime + Interval;
        SetSliding(true);
        Tween.Run(Shift, SlideSeconds).Eased(Ease.InOutCubic).On(TweenClock.Real).OwnedBy(this).OnComplete(() =>
        {
            thumbnailIndex++;
            TryShow(Current, thumbnailIndex);
            SetSliding(false);
        });
    }

    /// <summary>
    /// While pictures slide, a mask rounds their corners instead. If only the upper ones are round, the mask reaches further down, so that
    /// it doesn't cut the lower ones.
    /// </summary>
    private void SetSliding(bool sliding)
    {
        var mask = GetComponent<Mask>()!;

        // The mask's extension is also the pictures' distance from its lower edge, so that they stay where they are.
        var oldExtension = Current.Rect.OffsetMin.y;
        var extension = sliding && Current.RoundCorners == Corners.Top ? mask.Radius : 0;
        this.Rect().OffsetMin += new Vector2(0, oldExtension - extension);
        Current.Fill(bottom: extension).Radius = sliding ? 0 : mask.Radius;
        next.Fill(bottom: extension);
        mask.Enabled = sliding;
        next.SceneObject.Active = sliding;
        Shift(0);
    }

    /// <param name="progress">At 0 the current picture is seen, at 1 the next one, which comes in from the right.</param>
    private void Shift(float progress)
    {
        var width = this.Rect().Size.x;
        Current.Rect.AnchoredPosition = Current.Rect.AnchoredPosition with { x = -progress * width };
        next.Rect.AnchoredPosition = next.Rect.AnchoredPosition with { x = (1 - progress) * width };
    }
}
