namespace Rollendra.Game.Shell;

/// <summary>Leaderboards for phones and tablets. Their game services store scores in milliseconds.</summary>
public sealed class AndroidIosSocial(IGameServices services) : ISocial
{
    private const int PageSize = 7;
    private const float MillisecondsPerSecond = 1000;

    public IGameServices Services => services;

    public bool Enabled => true;

    public bool IsLeaderboardUiAvailable => true;

    /// <summary>Waits until the sign-in has succeeded or failed. Returns true in both cases: later calls report their own errors.</summary>
    public async Task<bool> Init()
    {
        if (services.IsInitialized) return true;

        var outcome = new TaskCompletionSource<bool>();
        void StopWaiting() => outcome.TrySetResult(true);
        services.UserLoginSucceeded += StopWaiting;
        services.UserLoginFailed += StopWaiting;
        try
        {
            services.Init();
            return await outcome.Task;
        }
        finally
        {
            services.UserLoginSucceeded -= StopWaiting;
            services.UserLoginFailed -= StopWaiting;
        }
    }

    public void ShowLeaderboardUi(string leaderboard) => CallAfterSignIn(() => services.ShowLeaderboardUi(leaderboard)).Forget();

    public void ReportScore(float time, string leaderboard) =>
        CallAfterSignIn(() => services.ReportScore((long)(time * MillisecondsPerSecond), leaderboard)).Forget();

    /// <summary>Loads the best scores, with the names of the players.</summary>
    public async Task<IEnumerable<Score>> Scores(string leaderboard)
    {
        await Init();

        // Not awaited yet, so that the next query runs at the same time.
        var bestQuery = services.LoadScores(leaderboard, fromRank: 1, PageSize);
        var ownScore = await services.LoadLocalUserScore(leaderboard);
        var loadedScores = await bestQuery ?? [];
        var scores = loadedScores.DistinctBy(score => score.UserId).OrderBy(score => score.Rank).ToList();
        var profiles = await services.LoadUsers(scores.ConvertAll(score => score.UserId));
        return scores.ConvertAll(score => new Score(
            score.Rank,
            Score.UnknownTotal,
            profiles.FirstOrDefault(profile => profile.Id == score.UserId)?.UserName ?? "",
            score.Value / MillisecondsPerSecond,
            IsMe: score.UserId == ownScore?.UserId));
    }

    /// <summary>Always null. The services don't report the number of entries, without which a rank has little meaning.</summary>
    public Task<Score?> MyScore(string leaderboard) => Task.FromResult<Score?>(null);

    private async Task CallAfterSignIn(Action call)
    {
        await Init();
        call();
    }
}
