using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Shows one thumbnail, or several in turn. Loads and animates them only while the slideshow is on or near the screen.</summary>
public sealed class Slideshow : Component, IView
{
    /// <summary>Time from one change of pictures to the next, in seconds.</summary>
    private const float Interval = 5;
    private const float SlideSeconds = 0.4f;

    private IReadOnlyList<Thumbnail> thumbnails = [];
    private Image next = null!;
    private int thumbnailIndex;
    private double nextSlideTime;
    private bool isLaidOut;

    /// <summary>True if there are no pictures, or only one and it is loaded. Then there is nothing left to load or animate.</summary>
    private bool isFinished = true;

    /// <summary>The visible picture. When the pictures change, it slides out on the left while the next one comes in.</summary>
    public Image Current { get; private set; } = null!;

    public bool Grey
    {
        set => Current.Greyscale = next.Greyscale = value ? 1 : 0;
    }

    private bool IsSliding => next.SceneObject.Active;

    /// <summary>Whether the slideshow is on the screen, or no further away from it than its own size.</summary>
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

    /// <summary>Sets the radius of the pictures' corners, and which of the corners are round.</summary>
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

    /// <summary>Waits for the end of the frame, because <see cref="IsNearScreen"/> needs the position that the layout sets.</summary>
    protected override void OnEnable() => After(Wait.EndOfFrame, () => isLaidOut = true);

    /// <summary>Loads the current and the next picture, and changes to the next one when it is time.</summary>
    protected override void Update()
    {
        if (isFinished || !isLaidOut || IsSliding || !IsNearScreen) return;
        if (!TryShow(Current, thumbnailIndex)) return;

        isFinished = thumbnails.Count == 1;
        if (isFinished) return;
        var isNextReady = TryShow(next, thumbnailIndex + 1);
        if (isNextReady && Clock.RealTime >= nextSlideTime) StartSlide();
    }

    /// <summary>Shows a thumbnail, or returns false if it is still being loaded in the background.</summary>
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
        Tween.Run(MovePictures, SlideSeconds).Eased(Ease.InOutCubic).On(TweenClock.Real).OwnedBy(this).OnComplete(() =>
        {
            thumbnailIndex++;
            TryShow(Current, thumbnailIndex);
            SetSliding(false);
        });
    }

    /// <summary>
    /// Prepares or ends the change to the next picture. Normally the current picture has round corners. While pictures move, they have
    /// square corners, and a fixed mask rounds the corners of the whole slideshow.
    /// </summary>
    private void SetSliding(bool sliding)
    {
        var mask = GetComponent<Mask>()!;

        // The mask rounds all four corners. If the lower ones should be square, move them out of sight below the pictures.
        var needsSquareBottom = Current.RoundCorners == Corners.Top;
        ExtendBelowPictures(sliding && needsSquareBottom ? mask.Radius : 0);

        Current.Radius = sliding ? 0 : mask.Radius;
        mask.Enabled = sliding;
        next.SceneObject.Active = sliding;
        MovePictures(0);
    }

    /// <summary>Moves the lower edge of the slideshow to this distance below the pictures, which stay in place.</summary>
    private void ExtendBelowPictures(float distance)
    {
        var previousDistance = Current.Rect.OffsetMin.y;
        this.Rect().OffsetMin += new Vector2(0, previousDistance - distance);
        Current.Fill(bottom: distance);
        next.Fill(bottom: distance);
    }

    /// <param name="progress">0 shows the current picture, 1 the next one, which comes in from the right.</param>
    private void MovePictures(float progress)
    {
        var width = this.Rect().Size.x;
        Current.Rect.AnchoredPosition = Current.Rect.AnchoredPosition with { x = -progress * width };
        next.Rect.AnchoredPosition = next.Rect.AnchoredPosition with { x = (1 - progress) * width };
    }
}
