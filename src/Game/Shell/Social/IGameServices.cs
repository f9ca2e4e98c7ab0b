namespace Rollendra.Game.Shell;

/// <summary>A phone's game services. Their leaderboards cover all players and all time. Results arrive on the main thread.</summary>
public interface IGameServices
{
    event Action UserLoginSucceeded;

    event Action UserLoginFailed;

    bool IsInitialized { get; }

    /// <summary>Begins to sign the player in.</summary>
    void Init();

    void ShowLeaderboardUi(string leaderboard);

    void ReportScore(long value, string leaderboard);

    Task<IReadOnlyList<ServiceScore>?> LoadScores(string leaderboard, int fromRank, int count);

    /// <summary>Null if the player is not on the board.</summary>
    Task<ServiceScore?> LoadLocalUserScore(string leaderboard);

    Task<IReadOnlyList<ServiceProfile>> LoadUsers(IReadOnlyList<string> ids);
}

public sealed record ServiceScore(string UserId, int Rank, long Value);

public sealed record ServiceProfile(string Id, string UserName);
