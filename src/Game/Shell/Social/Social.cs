using Rollendra.Game.Data;

namespace Rollendra.Game.Shell;

/// <summary>Provides access to the platform's leaderboards. Errors are logged and otherwise ignored.</summary>
public static class Social
{
    private static ISocial socialImpl = new NoSocial();

    static Social() => Application.Ended += static () => socialImpl = new NoSocial();

    public static bool Enabled => socialImpl.Enabled;

    public static bool IsLeaderboardUiAvailable => socialImpl.IsLeaderboardUiAvailable;

    /// <summary>The game services for the sign-in. Null on platforms without them.</summary>
    public static IGameServices? Services => (socialImpl as AndroidIosSocial)?.Services;

    /// <summary>Sets the implementation for the current platform. Must be called before the first scene is loaded.</summary>
    public static void Use(ISocial platform) => socialImpl = platform;

    public static string LeaderboardOf(Level level) => level.Name!.ToLowerInvariant();

    public static void ShowLeaderboardUi(string levelname) => CallAndLogErrors(() => socialImpl.ShowLeaderboardUi(levelname));

    /// <summary>Submits a time, unless the built-in levels can be edited in this run. Such times wouldn't be comparable.</summary>
    public static void ReportScore(float time, string name)
    {
        if (Context.InternalRootPath is null) CallAndLogErrors(() => socialImpl.ReportScore(time, name));
    }

    /// <summary>Loads the best scores. Returns null if the query was cancelled.</summary>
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

    /// <summary>Returns the default value of the type after an error.</summary>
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
