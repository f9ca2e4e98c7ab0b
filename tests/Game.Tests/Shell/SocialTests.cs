/*
 * Checks what the game does with sign-in, scores and leaderboards, with platforms that answer from
 * memory. PhoneServices stands beneath the real AndroidIosSocial and records its calls, while
 * Ranked takes the place of the whole platform and returns one fixed score. Each test calls Start
 * first, since it sets the run and the user that the other steps and Dispose need. Win then ends
 * the race where a result is wanted.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Race;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Shell;

public sealed class SocialTests : IDisposable
{
    private readonly TemporaryFolder data = new TemporaryFolder().WithYard(Yard.Start, Yard.Finish);
    private readonly PhoneServices services = new();
    private GameRun run = null!;
    private User user = null!;

    /// <summary>
    /// Only valid while a race is loaded, as both the manager and the cast depend on it.
    /// </summary>
    private static RaceManager Race => (RaceManager)GameManager.Instance!.GameplayManager!;

    public void Dispose()
    {
        run.Dispose();
        data.Dispose();
    }

    [Fact]
    public void A_desktop_has_no_leaderboards()
    {
        Start(null);
        user.Press(KeyCode.Escape);
        Assert.False(user.Sees(GoogleIcons.poll));
        Assert.Null(LeaderboardsUi.Create());
    }

    [Fact]
    public void After_a_failed_sign_in_only_a_leaderboard_tries_again()
    {
        services.SignsIn = false;
        Start(new AndroidIosSocial(services));
        Assert.False(Context.Settings.AutoSignInSocial);

        // The second run uses the same data folder and the same services. The stored setting
        // therefore still holds, and the list of calls goes on from the first run: a single "sign
        // in" means that the second start didn't try.
        run.Dispose();
        Start(new AndroidIosSocial(services));
        Assert.Equal(["sign in"], services.Calls);

        services.SignsIn = true;
        user.Press(KeyCode.Escape);
        user.Click(GoogleIcons.poll);
        // Seconds are reported as whole milliseconds and cut off, not rounded: 83.4567 becomes
        // 83456.
        Social.ReportScore(83.4567f, "blue a");
        Assert.Equal(["sign in", "sign in", "show blue a", "83456 on blue a"], services.Calls);
        Assert.True(Context.Settings.AutoSignInSocial);
    }

    [Theory]
    [InlineData("Colors/Blue A", 1)]
    [InlineData(Yard.Level, 0)]
    public void Only_times_of_built_in_levels_are_reported(string level, int reports)
    {
        Start(new AndroidIosSocial(services), level);
        Win();
        // Only ReportScore writes an entry with " on " in it, so sign-ins aren't counted.
        Assert.Equal(reports, services.Calls.Count(call => call.Contains(" on ")));
    }

    /// <summary>
    /// The share is rank / total: 3 of 1000 gives 0.30 %, and 30 of 100 gives 30 %. 5 of 10 is
    /// exactly half and gets no line, nor does a total of -1. Rank 1 is a world record even with a
    /// total of 0.
    /// </summary>
    [Theory]
    [InlineData(1, 0, "WORLD RECORD")]
    [InlineData(3, 1000, "TOP 0.30 %")]
    [InlineData(30, 100, "TOP 30 %")]
    [InlineData(5, 10, null)]
    [InlineData(1, -1, null)]
    public void The_results_show_a_rank_in_the_upper_half(int rank, int total, string? line)
    {
        Start(new Ranked(new Score(rank, total, "Me", 1, IsMe: true)));
        Win();
        run.Host.Step(3);
        // Find returns null if no text matches, which is what the cases without a line expect.
        Assert.Equal(line, user.Texts.Find(text => text.StartsWith("TOP") || text.StartsWith("WORLD")));
    }

    [Fact]
    public void The_leaderboard_shows_the_last_chosen_level_whichever_answer_comes_first()
    {
        Start(new AndroidIosSocial(services));
        var panel = Widgets.Area().OnLayer(UiLayer.Page).Add(LeaderboardsUi.Create()!).At(Corner.Center, 0, 0, 600, 500);
        var colors = LevelSession.Settings.Campaign!;

        panel.Load(colors, colors.ChapterLevels[0].Level!);
        // Both requests are now open. The one for Blue B is answered first and the older one for
        // Blue A last, so a panel that simply took the latest answer would show Bob.
        panel.Load(colors, colors.ChapterLevels[1].Level!);

        // A player whom the service lists twice is shown once.
        services.Pages["blue b"].SetResult([new("me", 2, 1234567), new("ann", 1, 83456), new("me", 2, 1234567)]);
        services.Pages["blue a"].SetResult([new("bob", 1, 1)]);
        run.Host.Step(0.1f);
        // The rows are in the order of rank, although the answer began with rank 2. Values are
        // milliseconds, shown as seconds with two decimals: 83456 turns into 83.46 s.
        Assert.Equal(["1", "ANN", "83.46 s", "2", "ME", "1,234.57 s"], panel.GetComponentsInChildren<Label>().Select(label => label.Text));
        Assert.Equal([false, true], panel.GetComponentsInChildren<LeaderboardsUiRow>().Select(row => row.Highlighted));

        // The error has to be announced before it is logged. The failed load must also clear the
        // rows of Blue B, or they would pass for those of Blue C.
        LoggedErrors.Expect("No network");
        panel.Load(colors, colors.ChapterLevels[2].Level!);
        services.Pages["blue c"].SetException(new IOException("No network"));
        run.Host.Step(0.1f);
        Assert.Empty(panel.GetComponentsInChildren<Label>());
    }

    [Fact]
    public void The_page_of_a_level_shows_its_board()
    {
        Start(new Ranked(new Score(1, 1, "Ann", 12, IsMe: true)));
        // The menu opens the page at this path, so the test needs no clicks to get to the level.
        LevelSession.MenuPath = "Play/Colors/Race/Blue/Blue A";
        LevelLoader.Instance.LoadMenu();
        user.Find("12.00 s", maxSeconds: 10);
    }

    private void Start(ISocial? platform, string level = "Colors/Blue A")
    {
        run = new GameRun(data.Path, "--level", level);
        Subsystems.Register();
        // The platform is set after Subsystems.Register and before the level's scene is reached,
        // so the race already finds it there. With null, the registered state is left as it is.
        if (platform != null) Social.Use(platform);
        Assert.True(run.RunTo(LevelScene.Name));
        run.Host.Step(5);
        user = new User(run.Host);
    }

    private void Win()
    {
        // Puts the ball at the finish instead of driving there. The race notices it in one of the
        // next steps, hence the wait of up to three seconds.
        Race.Players[0].Transform.Position = SceneManager.FindByTag(Tags.EndCheckpoint)!.Transform.Position.SetY(0.5f);
        Assert.True(run.Host.StepUntil(() => Race.FinishedBalls.Count > 0, 3));
    }

    private sealed class PhoneServices : IGameServices
    {
        public event Action? UserLoginSucceeded;

        public event Action? UserLoginFailed;

        public bool SignsIn { get; set; } = true;

        public bool IsInitialized { get; private set; }

        public List<string> Calls { get; } = [];

        public Dictionary<string, TaskCompletionSource<IReadOnlyList<ServiceScore>?>> Pages { get; } = [];

        /// <summary>
        /// Answers within the call itself. IsInitialized is set before the event is raised, so that
        /// listeners already see the new state.
        /// </summary>
        public void Init()
        {
            Calls.Add("sign in");
            IsInitialized = SignsIn;
            (SignsIn ? UserLoginSucceeded : UserLoginFailed)?.Invoke();
        }

        public void ShowLeaderboardUi(string leaderboard) => Calls.Add($"show {leaderboard}");

        public void ReportScore(long value, string leaderboard) => Calls.Add($"{value} on {leaderboard}");

        /// <summary>
        /// The task stays open until the test completes it through Pages, which lets a test choose
        /// the order of the answers. An entry exists only once its board has been asked for.
        /// </summary>
        public Task<IReadOnlyList<ServiceScore>?> LoadScores(string leaderboard, int fromRank, int count) =>
            (Pages[leaderboard] = new()).Task;

        /// <summary>
        /// The id "me" marks the local player, whose row is expected to be highlighted.
        /// </summary>
        public Task<ServiceScore?> LoadLocalUserScore(string leaderboard) => Task.FromResult<ServiceScore?>(new("me", 2, 0));

        public Task<IReadOnlyList<ServiceProfile>> LoadUsers(IReadOnlyList<string> ids) =>
            Task.FromResult<IReadOnlyList<ServiceProfile>>([.. ids.Select(id => new ServiceProfile(id, id))]);
    }

    /// <summary>A platform that knows the player's rank.</summary>
    private sealed class Ranked(Score ownScore) : ISocial
    {
        public bool Enabled => true;

        public bool IsLeaderboardUiAvailable => false;

        public void ShowLeaderboardUi(string leaderboard) { }

        public Task<IEnumerable<Score>> Scores(string leaderboard) => Task.FromResult<IEnumerable<Score>>([ownScore]);

        public Task<Score?> MyScore(string leaderboard) => Task.FromResult<Score?>(ownScore);

        public void ReportScore(float time, string leaderboard) { }
    }
}
