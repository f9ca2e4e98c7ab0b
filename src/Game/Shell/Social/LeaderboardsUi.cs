using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The best times of the world in a built-in level.</summary>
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

        // Clockwise, once a second.
        loadingIcon.Transform.LocalRotation = Quaternion.Euler(0, 0, (float)(Clock.RealTime % 1) * -360);
    }

    protected override void OnDestroy() => token?.Active = false;

    /// <summary>Loads the scores of a level. Only built-in levels have any.</summary>
    private async Task LoadAsync(Campaign campaign, Level level)
    {
        while (container.Transform.ChildCount > 0) DestroyNow(container.Transform.GetChild(0).SceneObject);
        token?.Active = false;
        if (!campaign.Original)
        {
            ShowScores([]);
            return;
        }

        token = new Cancellation();
        loadingIcon.SceneObject.Active = true;
        var scores = await Social.Scores(Social.LeaderboardOf(level), token);
        if (scores != null && IsAlive) ShowScores(scores);
    }
}
