using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Race;

/// <summary>
/// Runs a race: places the balls at their starts, shows the countdown and the clock, respawns balls, and ends the race. Also used for
/// sandbox levels and the level behind the main menu, which have no clock and no end.
/// </summary>
public sealed partial class RaceManager : GameplayManager
{
    /// <summary>
    /// Game time before the race starts. It determines where moving platforms are at the start, so with another value, the medal times
    /// would no longer be fair.
    /// </summary>
    public const float LeadTime = Countdown - 1;

    /// <summary>Length of the countdown in seconds. The race starts with the last second, which shows "GO".</summary>
    private const int Countdown = 4;
    private const int BonusDuration = 4;
    private const string RaceTime = "RACE TIME";

    /// <summary>Seconds of game time before a dead ball respawns.</summary>
    public float Delay = 3;

    /// <summary>Templates, set by the scene.</summary>
    public Func<RacePlayerUi> playerUiPrefab = Widgets.View<RacePlayerUi>;
    public string cameraPrefab = "";

    private readonly List<GameEntity> balls = [];
    private readonly Dictionary<GameEntity, float> finishedBalls = [];
    private readonly Dictionary<GameEntity, RacePlayerUi> playerUi = [];
    private readonly List<Task> runBeforeSetup = [];
    private RaceUi ui = null!;
    private RecordReplaySystem recordReplaySystem = null!;
    private Timer? timer;
    private float[] distances = [];
    private SyncTransform listenerSync = null!;
    private SceneObject? goal;

    private bool raceInProgress;

    /// <summary>Whether the level is played without clock and results.</summary>
    [NotStored] public bool Sandbox;

    /// <summary>Whether the level is the background of the main menu.</summary>
    [NotStored] public bool Menu;

    public override List<GameEntity> Players => balls;

    /// <summary>The race time in seconds of each ball that has finished.</summary>
    public IReadOnlyDictionary<GameEntity, float> FinishedBalls => finishedBalls;

    public bool IsPersonalBest { get; private set; }

    /// <summary>Whether the race time counts. False for test runs that start at a position selected in the editor.</summary>
    public bool CountsForRecords => Settings.StartPosition is null;

    private static bool StartsAtOnce => Context.Settings?.InstantStart ?? false;

    /// <summary>Delays the setup until the task is completed, for example a question to the players.</summary>
    public void RunBeforeSetup(Task task) => runBeforeSetup.Add(task);

    protected override void Awake()
    {
        ui = this.Add(Widgets.View<RaceUi>());
        recordReplaySystem = GetComponent<RecordReplaySystem>()!;
    }

    public override void Setup() => SetupAndBegin().Forget();

    /// <summary>Waits for the tasks that must be completed before the setup. Then creates the players and starts the level.</summary>
    private async Task SetupAndBegin()
    {
        try
        {
            var mustWait = runBeforeSetup.Exists(task => !task.IsCompleted);
            var waitingCamera = mustWait ? MakeWaitingCamera() : null;
            foreach (var task in runBeforeSetup) await task;

            // The player may have left the level meanwhile.
            if (!IsAlive) return;

            DestroyNow(waitingCamera?.SceneObject);
            CameraManager.Instance!.RemoveAll();
            SetupPlayers();

            // If there is no countdown, simulate the time that it would take, so that machines and scripts are in the same state.
            if (!Sandbox && StartsAtOnce) await TimeSkip.Of(LeadTime);
            if (IsAlive) Begin();
        }
        catch (Exception error)
        {
            GameManager.Instance?.AbortLevel(error);
        }
    }

    private void SetupPlayers()
    {
        HideCursor();
        listenerSync = MakeListener();

        foreach (var player in Settings.Players) AddPlayer(player);
        PlaceAtStarts();
        if (Settings.StartPosition is { } testPosition) PlaceForTest(balls[0], testPosition);

        TriggerPlaced();
    }

    private void Begin()
    {
        if (Sandbox) StartRace();
        else StartTimer();
        TriggerPrepare();
        ReplayOptions.AddTo(ui.Results, recordReplaySystem);
    }

    /// <summary>
    /// Prepares the clock and starts the countdown, or the race itself if there is no countdown. The clock counts down in levels with a
    /// time limit that the player has never finished.
    /// </summary>
    private void StartTimer()
    {
        var progress = Context.Instance.GameProgressManager;
        var levelName = Settings.Level.Name!;
        var levelTimes = progress.Current!.CampaignLevelByName(levelName)?.LevelTimes;
        var result = progress.Current.GetLevelResult(levelName);

        // Loading the campaign has added an empty result for each new level, but hasn't saved them yet.
        progress.Save();

        timer = SceneObject.GetOrAddComponent<Timer>();
        timer.OnTimeEnd += RaceOver;
        timer.OnTimeTick += time => ui.Timer.Time = time;
        timer.StopTimer();

        var hasTimeLimit = levelTimes != null && result is not { Finished: true };
        var bonus = hasTimeLimit ? result?.Bonus ?? 0 : 0;
        timer.Direction = hasTimeLimit ? DirectionType.Decrement : DirectionType.Increment;
        timer.SetInitialTime(hasTimeLimit ? levelTimes!.Time + bonus : 0);

        if (StartsAtOnce)
        {
            ShowNameAndClock(countdown: 0);
            StartRaceInternal();
        }
        else
        {
            StartCountdown(LeadTime, () => ShowNameAndClock(Countdown), StartRaceInternal);
        }

        void ShowNameAndClock(int countdown)
        {
            ui.ShowMessage(levelName, 1);
            if (hasTimeLimit) ui.StartCampainLevel(levelTimes!.Time, bonus, BonusDuration, countdown);
            else ui.StartPracticeLevel(result?.PersonalBest, BonusDuration, countdown);
        }
    }

    /// <summary>Starts the clock, shows the players' places and starts the race.</summary>
    private void StartRaceInternal()
    {
        // The race may have ended during the countdown, if there is a finish at the start.
        if (IsOver) return;
        timer!.StartTimer();
        if (balls.Count > 1)
            foreach (var display in playerUi.Values) display.Badge.Show();
        StartRace();
    }

    private void StartRace()
    {
        Clock.IsHeld = false;
        foreach (var ball in balls) ball.Controllable = true;
        TriggerStart();
        raceInProgress = true;
        if (!Sandbox) StartRecording();
    }

    /// <summary>Updates the players' places, which depend on their distance to the finish.</summary>
    protected override void Update()
    {
        if (Sandbox || balls.Count < 2) return;

        // Without a finish there is no ranking.
        ChooseGoal();
        if (goal is null) return;

        var goalPosition = goal.Transform.Position;
        if (distances.Length != balls.Count) distances = new float[balls.Count];
        for (var i = 0; i < distances.Length; i++)
        {
            // Players who have finished stay ahead, wherever their ball rolls.
            var hasFinished = finishedBalls.ContainsKey(balls[i]);
            distances[i] = hasFinished ? 0 : Vector3.Distance(balls[i].Transform.Position, goalPosition);
        }

        foreach (var display in playerUi.Values) display.UpdatePosition(distances);
    }

    /// <summary>Selects the finish that is used for the ranking: a visible one, or else a hidden one that may appear later.</summary>
    private void ChooseGoal()
    {
        if (goal is { IsAlive: true, ActiveInHierarchy: true }) return;

        if (SceneManager.FindByTag(Tags.EndCheckpoint) is { } visibleGoal)
            goal = visibleGoal;
        else if (goal is not { IsAlive: true })
            goal = SceneManager.FindAllByTag(Tags.EndCheckpoint, includeInactive: true).FirstOrDefault();
    }

    /// <summary>Respawns the ball after a delay.</summary>
    private void OnBallKilled(GameEntity ball) => After(Wait.Seconds(Delay), () =>
    {
        // Read the position only now, because it may have moved with a platform.
        if (ball != null) Place(ball, ball.GetComponent<CheckpointManager>()!.LastValid);
    });

    /// <summary>Records the ball's race time. Ends the race when all balls have finished.</summary>
    private void OnBallFinished(GameEntity ball)
    {
        // Sandbox levels have no timer.
        if (finishedBalls.ContainsKey(ball) || timer == null) return;

        ball.Controllable = false;
        finishedBalls[ball] = timer.Elapsed;
        var display = playerUi[ball];
        display.Badge.Hide();
        var endsRace = finishedBalls.Count == balls.Count && !IsOver;
        if (endsRace) RaceOver();
        if (balls.Count == 1) return;

        // When the race is over, the results would cover the time in the player's own view.
        if (IsOver) ui.ShowLastTime(RaceTime, timer.Elapsed, Extensions.hexToColor(ball.Owner.Color), isInResults: endsRace);
        else display.ShowLevelTime(RaceTime, timer.Elapsed);
    }
}
