/*
 * Shows one leaderboard entry as a pill-shaped bar with three labels. Build creates the labels, so
 * it must run before Show or Highlighted, which write to them. Show fills in the texts and then
 * sets Highlighted, whose setter recolours the background and the labels together.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>A row of a leaderboard, with the rank, name and time of a player.</summary>
public sealed class LeaderboardsUiRow : Component, IView
{
    private static readonly Color onColor = Style.Text;
    private static readonly Color offColor = Style.Ink0.WithAlpha(Style.PanelOpacity);
    private static readonly Color onHighlightedColor = Style.OnPaper;
    private static readonly Color offHighlightedColor = Style.Paper;

    private Label rank = null!;
    private Label player = null!;
    private Label time = null!;

    /// <summary>Whether this is the row of the player who is signed in.</summary>
    public bool Highlighted
    {
        get;
        set
        {
            field = value;
            this.WithBackground(value ? offHighlightedColor : offColor, Shape.Pill);
            foreach (var text in new[] { rank, player, time }) text.Color = value ? onHighlightedColor : onColor;
        }
    }

    public void Show(Score score)
    {
        rank.Text = $"{score.Rank}";
        player.Text = score.Name.ToUpperInvariant();
        // Rounds to two decimals with the current culture's separators: 83.456 becomes "83.46 s"
        // in English.
        time.Text = $"{score.Time:N2} s";
        Highlighted = score.IsMe;
    }

    void IView.Build()
    {
        this.AsRow(gap: Space.Small,
                rank = Text("", Style.Caption, align: TextAlign.Right).Sized(width: 32),
                player = Text("", Style.Body).WithoutMarkup().Shrinking().Stretching(),
                time = Text("", Style.Caption).WithEvenDigits())
            .Padded(new Padding(Space.Small, 0, Space.Medium, 0)).Sized(height: 56);
        // The value is already false, but the setter doesn't compare, so this assignment paints
        // the initial colours.
        Highlighted = false;
    }
}
