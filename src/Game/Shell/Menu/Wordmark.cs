using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The game's name, with a marble for its O.</summary>
public sealed class Wordmark : Component, IView
{
    private const float Edge = 6;
    private const float Marble = 104;

    private static readonly TextStyle letters = new(static () => Style.DisplayFont, 132, Edge);

    void IView.Build() => this.AsRow(gap: 4,
        Text("R", letters),
        MakeMarble(),
        Text("LLENDRA", letters));

    /// <summary>A disc in the shaded colour. The lit side and its highlight lie in the upper left, from where the light comes.</summary>
    private static Shape MakeMarble() =>
        Box(Style.LipOf(Style.Players[0]), Shape.Pill).Stroked(Style.Ink0, Edge).Sized(Marble, Marble).Holds(
            Box(Style.Players[0], Shape.Pill).Fill(left: Edge + 1, bottom: Edge + 6, right: Edge + 5, top: Edge),
            Box(Color.White.WithAlpha(0.85f), Shape.Pill).At(Corner.TopLeft, 28, 26, 18, 18));
}
