namespace Rollendra.Game.Shell;

/// <summary>Leaderboards on the game services of a phone or tablet, which count in milliseconds.</summary>
public sealed class AndroidIosSocial(IGameServices services) : ISocial
{
    private const int PageSize = 7;
    private const float UnitsInSecond = 1000;

    public IGameServices Services => services;

    public bool Enabled => true;

    public bool IsLeaderboardUiAvailable => true;

    /// <summary>Waits until the sign-in has succeeded or failed. Returns true either way: later calls show what works.</summary>
    public async Task<bool> Init()
    {
        if (services.IsInitialized) return true;

        var outcome = new TaskCompletionSource<bool>();
        void End() => outcome.TrySetResult(true);
        services.UserLoginSucceeded += End;
        services.UserLoginFailed += End;
        try
        {
            services.Init();
            return await outcome.Task;
        }
        finally
        {
            services.UserLoginSucceeded -= End;
            services.UserLoginFailed -= End;
        }
    }

    public void ShowLeaderboardUi(string leaderboard) => SignedIn(() => services.ShowLeaderboardUi(leaderboard)).Forget();

    public void ReportScore(float time, string leaderboard) =>
        SignedIn(() => services.ReportScore((long)(time * UnitsInSecond), leaderboard)).Forget();

    public async Task<IEnumerable<Score>> Scores(string leaderboard)
    {
        await Init();
        var pageQuery = services.LoadScores(leaderboard, fromRank: 1, PageSize);
        var mine = await services.LoadLocalUserScore(leaderboard);
        var page = (await pageQuery ?? []).DistinctBy(score => score.UserId).OrderBy(score => score.Rank).ToList();
        var profiles = await services.LoadUsers(page.ConvertAll(score => score.UserId));
        return page.ConvertAll(score => new Score(
            score.Rank,
            Score.UnknownTotal,
            profiles.FirstOrDefault(profile => profile.Id == score.UserId)?.UserName ?? "",
            score.Value / UnitsInSecond,
            IsMe: score.UserId == mine?.UserId));
    }

    /// <summary>Always null: the services don't tell how many entries a board has, and a rank alone says nothing.</summary>
    public Task<Score?> MyScore(string leaderboard) => Task.FromResult<Score?>(null);

    private async Task SignedIn(Action call)
    {
        await Init();
        call();
    }
}
