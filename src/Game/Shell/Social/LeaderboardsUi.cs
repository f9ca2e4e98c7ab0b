using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Shows the global leaderboard of a built-in level.</summary>
public sealed class LeaderboardsUi : Component, IView
{
    private const float IconSize = 72;

    private ColumnLayout container = null!;
    private Label loadingIcon = null!;
    private Cancellation? token;

    /// <summary>Returns null on platforms without leaderboards.</summary>
    public static LeaderboardsUi? Create() => Social.Enabled ? View<LeaderboardsUi>() : null;

    public void Load(Campaign campaign, Level level) => LoadAsync(campaign, level).Forget();

    public void ShowScores(IEnumerable<Score> scores)
    {
        loadingIcon.SceneObject.Active = false;
        foreach (var score in scores) container.Add(View<LeaderboardsUiRow>()).Show(score);
    }

    void IView.Build() => this.Holds(
        container = Column(gap: Space.Tiny).Fill(),
        loadingIcon = Icon(GoogleIcons.autorenew, IconSize).At(Corner.TopRight, IconSize / 2, IconSize / 2, IconSize, IconSize)
            .Pivoted(Corner.Center).Hidden());

    protected override void Update()
    {
        if (!loadingIcon.Running) return;

        // One clockwise turn per second.
        loadingIcon.Transform.LocalRotation = Quaternion.Euler(0, 0, (float)(Clock.RealTime % 1) * -360);
    }

    protected override void OnDestroy() => token?.Active = false;

    /// <summary>Removes the old scores, and loads those of a level. <see cref="ShowScores"/> then hides the loading icon.</summary>
    private async Task LoadAsync(Campaign campaign, Level level)
    {
        while (container.Transform.ChildCount > 0) DestroyNow(container.Transform.GetChild(0).SceneObject);

        // Cancel the previous query.
        token?.Active = false;

        // Only built-in levels have leaderboards.
        if (!campaign.Original)
        {
            ShowScores([]);
            return;
        }

        token = new Cancellation();
        loadingIcon.SceneObject.Active = true;

        // The result is null if this query was cancelled in the meantime.
        var scores = await Social.Scores(Social.LeaderboardOf(level), token);
        if (scores != null && IsAlive) ShowScores(scores);
    }
}
