using Rollendra.Game.Objects;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Overlay of an arena match: clock, countdown, the players' score cards, and the podium at the end.</summary>
public sealed class ArenaUi : LevelUi, IView
{
    /// <summary>Seconds until "GO" is shown.</summary>
    public const int Countdown = 3;

    /// <summary>At this distance from the bottom of the screen, the ribbon covers the score cards and the players' names on them.</summary>
    private const float RibbonBottom = 56;

    private ArenaScores arenaScores = null!;

    void IView.Build()
    {
        BuildAround(arenaScores = View<ArenaScores>());

        // The score cards appear while the ribbon leaves. In front of them, it uncovers one after the other.
        arenaScores.Add(Ribbon.AcrossBottom(RibbonBottom, NameRevealAnimation.Height));
    }

    public void StartArena()
    {
        Timer.Limit = Warning;
        Timer.ShowTimer();
        StartCountdown(Countdown + 1);
    }

    public void ScoreChanged(GameEntity entity, int score) => arenaScores.ScoreChanged(entity, score);

    public void ShowScores(List<(GameEntity Player, int Score)> scores) => arenaScores.ShowWinners(scores);
}
