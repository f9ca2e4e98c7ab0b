namespace Rollendra.Game.Shell;

/// <summary>Leaderboards on the game services of a phone or tablet, which count in milliseconds.</summary>
public sealed class AndroidIosSocial(IGameServices services) : ISocial
{
    private const int PageSize = 7;
    private const float MillisecondsPerSecond = 1000;

    public IGameServices Services => services;

    public bool Enabled => true;

    public bool IsLeaderboardUiAvailable => true;

    /// <summary>Waits until the sign-in has succeeded or failed. Returns true either way: later calls show what works.</summary>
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

    /// <summary>The best scores with the players' names.</summary>
    public async Task<IEnumerable<Score>> Scores(string leaderboard)
    {
        await Init();

        // The first two queries run at the same time.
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

    /// <summary>Always null: the services don't tell how many entries a board has, and a rank alone says nothing.</summary>
    public Task<Score?> MyScore(string leaderboard) => Task.FromResult<Score?>(null);

    private async Task CallAfterSignIn(Action call)
    {
        await Init();
        call();
    }
}
