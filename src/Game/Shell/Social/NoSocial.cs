/*
 * Answers queries at once with completed tasks, so Social can forward calls without checking for a
 * platform.
 */
namespace Rollendra.Game.Shell;

/// <summary>Does nothing. Used on platforms without leaderboards, such as desktops.</summary>
public sealed class NoSocial : ISocial
{
    /// <summary>
    /// Makes LeaderboardsUi.Create return null, so it builds no view.
    /// </summary>
    public bool Enabled => false;

    public bool IsLeaderboardUiAvailable => false;

    public void ShowLeaderboardUi(string leaderboard) { }

    public Task<IEnumerable<Score>> Scores(string leaderboard) => Task.FromResult<IEnumerable<Score>>([]);

    public Task<Score?> MyScore(string leaderboard) => Task.FromResult<Score?>(null);

    public void ReportScore(float time, string leaderboard) { }
}
