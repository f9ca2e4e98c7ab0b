using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>A card with a player's score, name and a live picture of the ball.</summary>
public sealed class ArenaScoreCard : Component
{
    public static readonly Vector2 PodiumSize = new(420, 640);

    /// <summary>Seconds until the card appears.</summary>
    private const float Delay = 2;
    private const float RingWidth = 6;

    /// <summary>Size of the picture relative to the disc behind it. Leaves room for skins with spikes or rings around the ball.</summary>
    private const float PictureScale = 1.15f;

    /// <summary>How much of the name tag hangs below the disc, as a fraction of its height.</summary>
    private const float TagOverhang = 0.6f;

    private Shape Background = null!;
    private Shape disc = null!;
    private Image previewImage = null!;
    private CanvasGroup portrait = null!;
    private Label playerName = null!;
    private Label scoreText = null!;
    private CanvasGroup scoreGroup = null!;
    private HideShowAnimation? animationSequence;

    public int Score
    {
        get => int.Parse(scoreText.Text);
        set => scoreText.Text = value.ToString();
    }

    public string? PlayerName
    {
        set => playerName.Text = value ?? "";
    }

    /// <summary>The part of the preview texture to show.</summary>
    public Sprite PreviewSprite
    {
        set => previewImage.Sprite = value;
    }

    public static ArenaScoreCard ForMatch() => Make(card => card.Sized(380, 144).Holds(
        card.Strip(Shape.Pill),
        card.Portrait(size: 140, tag: new Vector2(104, 54), Style.SmallButton).At(Corner.Left, 2, 0, 140, 140),
        card.Number(Style.Place with { Size = 112 }).Fill(left: 144, right: 16)));

    public static ArenaScoreCard ForPodium() => Make(card => card.Holds(
        card.Strip(Style.DialogRadius),
        card.Portrait(size: 336, tag: new Vector2(128, 64), Style.Breadcrumb).At(Corner.Top, 0, 40, 336, 336),
        card.Number(Style.Place with { Size = 208, Edge = 14 }).AcrossBottom(16, 208)));

    private static ArenaScoreCard Make(Action<ArenaScoreCard> build)
    {
        using var hold = Waking.DeferAwake();
        return Element<ArenaScoreCard>().With(build);
    }

    private Shape Strip(float radius)
    {
        Background = Box(Style.Ink2, radius).Fill();
        Background.Lip = Style.Lip;
        Background.Rect.AnchorMax = Corner.TopLeft;
        return Background;
    }

    /// <summary>Creates the live picture on a disc, with a tag that shows the player's name.</summary>
    private CanvasGroup Portrait(float size, Vector2 tag, TextStyle tagStyle) => portrait = Area(
        disc = Box(Style.Ink2, Shape.Pill).Stroked(Color.White, RingWidth).Fill(),
        previewImage = Picture().With(picture => picture.Radius = Shape.Pill)
            .At(Corner.Center, 0, 0, size * PictureScale, size * PictureScale),
        Box(Style.Paper, Shape.Pill).At(Corner.Bottom, 0, -tag.y * TagOverhang, tag.x, tag.y).Holds(
            playerName = Text("", tagStyle, Style.OnPaper, TextAlign.Center).WithoutMarkup().Shrinking().Fill())).AddCanvasGroup(alpha: 0);

    private CanvasGroup Number(TextStyle style)
    {
        scoreText = Text("0", style, align: TextAlign.Center);
        scoreGroup = scoreText.AddCanvasGroup(alpha: 0);
        return scoreGroup;
    }

    /// <summary>Shows the live picture of the player's ball, applies the player's colour and lets the card appear.</summary>
    public void LinkPreview(RenderTexture texture, Color color)
    {
        previewImage.Texture = texture;
        Background.Color = color;

        var darkColor = color.TransformHSV(0, 1, 0.45f);
        disc.Color = darkColor;
        scoreText.OutlineColor = darkColor;
        Background.LipColor = darkColor;
        Show(animate: true);
    }

    /// <summary>Shows the picture first, then the strip, and finally the score.</summary>
    public void Show(bool animate)
    {
        // The animation is independent of game time, so it also plays during a pause.
        var strip = Background.Rect;
        animationSequence ??= new HideShowAnimation(Tween.Sequence()
            .AppendInterval(Delay)
            .Append(portrait.DoFade(1, 0.5f).Eased(Ease.OutCubic))
            .Append(Tween.To(() => strip.AnchorMax, anchor => strip.AnchorMax = anchor, Corner.TopRight, 1).Eased(Ease.OutCubic))
            .Append(scoreGroup.DoFade(1, 0.5f).Eased(Ease.OutCubic))
            .OwnedBy(this), independent: true);
        animationSequence.Show(animate);
    }

    /// <param name="animate">Ignored: hiding is always animated.</param>
    public void Hide(bool animate) => animationSequence?.Hide(animate: true);

    /// <summary>Does nothing, because the winner already has the largest card.</summary>
    public void DoVictoryPose() { }
}
