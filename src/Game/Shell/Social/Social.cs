using Rollendra.Game.Data;

namespace Rollendra.Game.Shell;

/// <summary>The game's access to the platform's leaderboards. Errors there are only logged, so that the game goes on.</summary>
public static class Social
{
    private static ISocial socialImpl = new NoSocial();

    static Social() => Application.Ended += static () => socialImpl = new NoSocial();

    public static bool Enabled => socialImpl.Enabled;

    public static bool IsLeaderboardUiAvailable => socialImpl.IsLeaderboardUiAvailable;

    /// <summary>Null if there is nothing to sign in to.</summary>
    public static IGameServices? Services => (socialImpl as AndroidIosSocial)?.Services;

    /// <summary>Sets the platform's leaderboards. Its launcher calls this before the first scene.</summary>
    public static void Use(ISocial platform) => socialImpl = platform;

    public static string LeaderboardOf(Level level) => level.Name!.ToLowerInvariant();

    public static void ShowLeaderboardUi(string levelname) => CallAndLogErrors(() => socialImpl.ShowLeaderboardUi(levelname));

    /// <summary>Reports nothing if the built-in levels can be edited in this run, because their times wouldn't be comparable.</summary>
    public static void ReportScore(float time, string name)
    {
        if (Context.InternalRootPath is null) CallAndLogErrors(() => socialImpl.ReportScore(time, name));
    }

    /// <summary>Returns null if the scores are no longer wanted.</summary>
    public static async Task<IEnumerable<Score>?> Scores(string levelname, Cancellation? token = null)
    {
        var scores = await QueryAndLogErrors(() => socialImpl.Scores(levelname)) ?? [];
        var isCancelled = token is { Active: false };
        return isCancelled ? null : scores;
    }

    public static Task<Score?> MyScore(string levelname) => QueryAndLogErrors(() => socialImpl.MyScore(levelname));

    private static void CallAndLogErrors(Action call)
    {
        try
        {
            call();
        }
        catch (Exception error)
        {
            EngineLog.Exception(error);
        }
    }

    /// <summary>Returns null, or the type's default value, after an error.</summary>
    private static async Task<T?> QueryAndLogErrors<T>(Func<Task<T>> query)
    {
        try
        {
            return await query();
        }
        catch (Exception error)
        {
            EngineLog.Exception(error);
            return default;
        }
    }
}
