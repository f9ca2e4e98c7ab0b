namespace Rollendra.Game.Shell;

/// <summary>The leaderboards of a platform, one for each built-in level.</summary>
public interface ISocial
{
    bool Enabled { get; }

    bool IsLeaderboardUiAvailable { get; }

    void ShowLeaderboardUi(string leaderboard);

    Task<IEnumerable<Score>> Scores(string leaderboard);

    Task<Score?> MyScore(string leaderboard);

    /// <param name="time">In seconds.</param>
    void ReportScore(float time, string leaderboard);
}
