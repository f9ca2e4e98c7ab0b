/*
 * Draws a button as a rounded box with a centred title. Build creates both elements, and the Label
 * and Color setters write straight into them, so neither can be set before Build has run.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>A card of one colour with a name on it.</summary>
public sealed class ColorCard : Button, IView
{
    private Shape Background = null!;
    private Label Title = null!;

    public string Label
    {
        set => Title.Text = value.ToUpperInvariant();
    }

    /// <summary>
    /// The lip's shade and the title's colour are derived from this one value. For example, an
    /// empty arena slot has alpha 0.4, so it gets an outline and a lip of 0.
    /// </summary>
    public Color Color
    {
        set
        {
            // A translucent card has an outline, and no lip below it.
            var isTranslucent = value.a < 1;
            Background.Color = value;
            Background.Lip = isTranslucent ? 0 : Style.Lip;
            Background.LipColor = Style.LipOf(value);
            Background.Stroked(Style.Ink2, isTranslucent ? Style.Stroke : 0);
            Title.Color = Style.TextOn(value);
        }
    }

    void IView.Build()
    {
        this.WithSound("toggle").Holds(
            Background = Box(Color.White, Style.SmallButtonRadius).Fill(),
            Title = Text("", Style.SmallButton, align: TextAlign.Center).WithoutMarkup().Shrinking()
                .Fill(left: Space.Tiny, right: Space.Tiny));
        FocusRing.Attach(this, Style.SmallButtonRadius, Style.Lip);
    }
}
