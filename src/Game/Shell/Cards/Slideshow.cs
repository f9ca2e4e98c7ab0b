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
    private double slideAt;
    private bool placed;
    private bool settled = true;

    /// <summary>The picture that is seen between two slides.</summary>
    public Image Current { get; private set; } = null!;

    public bool Grey
    {
        set => Current.Greyscale = next.Greyscale = value ? 1 : 0;
    }

    private bool IsNearScreen =>
        Neighbours.AreaOf(this.Rect()) is var area
        && area.XMax > -area.width && area.XMin < Screen.Width + area.width
        && area.YMax > -area.height && area.YMin < Screen.Height + area.height;

    void IView.Build()
    {
        SceneObject.AddComponent<Mask>().Enabled = false;
        this.Holds(Current = Slide(), next = Slide().Hidden());
    }

    private static Image Slide() => Picture().Fill().With(image =>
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
        settled = pictures.Count == 0;
        if (pictures.Count > 0) Put(Current, pictures[0]);
    }

    /// <summary><see cref="IsNearScreen"/> is right only after the first frame, when the layout has placed the picture.</summary>
    protected override void OnEnable() => After(Wait.EndOfFrame, () => placed = true);

    protected override void Update()
    {
        if (settled || !placed || next.SceneObject.Active || !IsNearScreen || !Fetch(Current, thumbnailIndex)) return;
        settled = thumbnails.Count == 1;
        if (!settled && Fetch(next, thumbnailIndex + 1) && Clock.RealTime >= slideAt) StartSlide();
    }

    /// <summary>False while the picture is still being read.</summary>
    private bool Fetch(Image image, int index)
    {
        var thumbnail = thumbnails[index % thumbnails.Count];
        thumbnail.Request();
        if (!thumbnail.IsRead) return false;
        Put(image, thumbnail);
        return true;
    }

    private static void Put(Image image, Thumbnail thumbnail)
    {
        image.Texture = thumbnail.Texture;
        image.Color = image.Texture is null ? thumbnail.Ground : Color.White;
    }

    private void StartSlide()
    {
        slideAt = Clock.RealTime + Interval;
        SetSliding(true);
        Tween.Run(Shift, SlideSeconds).Eased(Ease.InOutCubic).On(TweenClock.Real).For(this).OnComplete(() =>
        {
            Fetch(Current, ++thumbnailIndex);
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
        var below = sliding && Current.RoundCorners == Corners.Top ? mask.Radius : 0;
        this.Rect().OffsetMin += new Vector2(0, Current.Rect.OffsetMin.y - below);
        Current.Fill(bottom: below).Radius = sliding ? 0 : mask.Radius;
        next.Fill(bottom: below).SceneObject.Active = mask.Enabled = sliding;
        Shift(0);
    }

    private void Shift(float share)
    {
        var width = this.Rect().Size.x;
        Current.Rect.AnchoredPosition = Current.Rect.AnchoredPosition with { x = -share * width };
        next.Rect.AnchoredPosition = next.Rect.AnchoredPosition with { x = (1 - share) * width };
    }
}
