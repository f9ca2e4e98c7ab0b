/*
 * Lets the user pick two colours side by side and swap them. The form keeps no copy of its own:
 * the value is read from and written to the two colour boxes, which exist only once IView.Build
 * has run.
 */
using Rollendra.Game.Inspector;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The form for the two colours of a checkered texture.</summary>
public sealed class EditGenerateTexture : Form<GenerateTextureSettings>, IView
{
    private const float SwatchHeight = 120;

    private ColorBox colorFieldA = null!;
    private ColorBox colorFieldB = null!;

    public override GenerateTextureSettings Value
    {
        get => new(colorFieldA.Value, colorFieldB.Value);
        set
        {
            colorFieldA.Value = value.ColorA;
            colorFieldB.Value = value.ColorB;
        }
    }

    /// <summary>
    /// The swap reads both boxes into a new record before the setter writes either, so neither
    /// colour is lost.
    /// </summary>
    void IView.Build() => this.AsForm(
        Row(gap: Space.Small,
            colorFieldA = View<ColorBox>().Stretching().Sized(height: SwatchHeight),
            EditorButton(GoogleIcons.swap_horiz).Named("Flip Colors").WithTooltip("Swap the colors")
                .WhenClicked(() => Value = new(colorFieldB.Value, colorFieldA.Value)),
            colorFieldB = View<ColorBox>().Stretching().Sized(height: SwatchHeight)));
}
