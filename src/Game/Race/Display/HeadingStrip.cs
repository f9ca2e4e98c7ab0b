using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>A coloured strip with a heading, which slides in at the top of the results.</summary>
public sealed class HeadingStrip : Component, IView
{
    public const float Height = 176;

    private Shape colorStrip = null!;
    private CanvasGroup heading = null!;
    private Label icon = null!;
    private Label title = null!;

    public Color Color
    {
        set
        {
            colorStrip.Color = value;
            colorStrip.LipColor = Style.DarkShadeOf(value);
            icon.Color = title.Color = Style.TextOn(value);
        }
    }

    public static HeadingStrip Create(string icon, string title)
    {
        var strip = View<HeadingStrip>();
        strip.SetHeading(icon, title);
        return strip;
    }

    public void SetHeading(string glyph, string text)
    {
        icon.Text = glyph;
        title.Text = text;
    }

    void IView.Build() => this.AcrossTop(0, Height).Holds(
        colorStrip = Box(Style.Ink1).With(strip => strip.Lip = Style.StripLip).Fill().Holds(
            heading = Row(gap: Space.Large, icon = Icon("", 84), title = Text("", Style.Heading))
                .Aligned(Corner.Center).Fill().AddCanvasGroup()));

    /// <summary>Adds an element that moves together with the strip.</summary>
    public HeadingStrip Carrying(Component element)
    {
        colorStrip.Add(element);
        return this;
    }

    public void SlideIn()
    {
        heading.Alpha = 0;

        // Start above the screen, including the strip's lower edge, which isn't part of its height.
        colorStrip.Rect.SetAnchorY(Height + Style.StripLip);
        Tween.Sequence()
            .Append(colorStrip.Rect.DOAnchorPosY(0, 1.5f).Eased(Ease.OutExpo))
            .Insert(1, heading.DoFade(1, 0.4f).Eased(Ease.OutQuad))
            .On(TweenClock.Real).OwnedBy(this);
    }
}
