using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Shows a text, such as the level's name, on a ribbon that sweeps across the screen.</summary>
public sealed class NameRevealAnimation : Component, IView
{
    public const float Height = 176;

    private const float SweepSeconds = 0.66f;
    private const float FadeSeconds = 0.22f;

    private RectTransform Background = null!;
    private Label Text = null!;

    void IView.Build() => this.AcrossBottom(132, Height).Holds(
        Background = Box(Style.Ink1).With(strip => strip.Lip = 12).Fill().With(strip => strip.Rect.AnchorMin = Corner.BottomRight).Rect,

        // The text doesn't move with the ribbon. It stays in the middle of the screen.
        Text = Widgets.Text("", Style.Ribbon, Color.White.WithAlpha(0), TextAlign.Center).WithoutMarkup().Shrinking()
            .Fill(Space.Page, 0, Space.Page));

    public void colorize(Color color)
    {
        var strip = Background.GetComponent<Shape>()!;
        strip.Color = color;
        strip.LipColor = Style.DarkShadeOf(color);
        Text.Color = Style.TextOn(color).WithAlpha(Text.Color.a);
    }

    /// <param name="time">Seconds for which the text is fully visible.</param>
    public void Show(string text, float time)
    {
        Text.Text = text.ToUpperInvariant();
        Text.Color = Text.Color.WithAlpha(0);

        // The ribbon grows from the right edge to the left one, and then shrinks towards the left edge.
        SetEdges(1, 1);
        Tween.Sequence()
            .Append(Tween.To(() => Background.AnchorMin.x, x => SetEdges(x, Background.AnchorMax.x), 0, SweepSeconds).Eased(Ease.OutCubic))
            .Append(FadeText(1))
            .AppendInterval(time)
            .Append(FadeText(0))
            .Append(Tween.To(() => Background.AnchorMax.x, x => SetEdges(Background.AnchorMin.x, x), 0, SweepSeconds).Eased(Ease.OutCubic))
            .OwnedBy(this);
    }

    private Tween FadeText(float alpha) => Text.DOFade(alpha, FadeSeconds).Eased(Ease.OutCubic);

    /// <summary>Sets the left and right edge of the ribbon, as fractions of the screen's width.</summary>
    private void SetEdges(float left, float right)
    {
        Background.AnchorMin = Background.AnchorMin.SetX(left);
        Background.AnchorMax = Background.AnchorMax.SetX(right);
    }
}
