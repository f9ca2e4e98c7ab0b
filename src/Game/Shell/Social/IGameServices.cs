namespace Rollendra.Game.Shell;

/// <summary>The game services of a phone, with worldwide leaderboards of all-time best scores. Queries return on the main thread.</summary>
public interface IGameServices
{
    event Action UserLoginSucceeded;

    event Action UserLoginFailed;

    bool IsInitialized { get; }

    /// <summary>Starts to sign the player in. One of the two events reports the result.</summary>
    void Init();

    void ShowLeaderboardUi(string leaderboard);

    void ReportScore(long value, string leaderboard);

    Task<IReadOnlyList<ServiceScore>?> LoadScores(string leaderboard, int fromRank, int count);

    /// <summary>Returns null if the player has no score on the leaderboard.</summary>
    Task<ServiceScore?> LoadLocalUserScore(string leaderboard);

    Task<IReadOnlyList<ServiceProfile>> LoadUsers(IReadOnlyList<string> ids);
}

public sealed record ServiceScore(string UserId, int Rank, long Value);

public sealed record ServiceProfile(string Id, string UserName);
