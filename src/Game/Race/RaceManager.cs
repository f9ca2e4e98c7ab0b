using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Race;

/// <summary>
/// The rules of a race: balls at their starts, a countdown, the clock, deaths and returns, and the end. Free play and the levels
/// behind the menu use them without clock and end.
/// </summary>
public sealed partial class RaceManager : GameplayManager
{
    /// <summary>How long a level's machines have run when its race begins. Medal times rely on where the machines are by then.</summary>
    public const float LeadTime = Countdown - 1;

    private const int Countdown = 4;
    private const int BonusDuration = 4;
    private const string RaceTime = "RACE TIME";

    /// <summary>Seconds of game time between a death and the return.</summary>
    public float Delay = 3;

    /// <summary>Templates, given by the scene.</summary>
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

    /// <summary>Free play: no clock and no results.</summary>
    [NotStored] public bool Sandbox;

    /// <summary>The level runs behind the menu.</summary>
    [NotStored] public bool Menu;

    public override List<GameEntity> Players => balls;

    /// <summary>The finish times, in seconds on the clock.</summary>
    public IReadOnlyDictionary<GameEntity, float> FinishedBalls => finishedBalls;

    public bool IsPersonalBest { get; private set; }

    /// <summary>Whether the race sets a time. An author's try from the middle of the track doesn't: nobody could beat it.</summary>
    public bool SetsTime => Settings.StartPosition is null;

    private static bool StartsAtOnce => Context.Settings?.InstantStart ?? false;

    /// <summary>Work that has to end before the balls are made, such as a question to the players.</summary>
    public void RunBeforeSetup(Task task) => runBeforeSetup.Add(task);

    protected override void Awake()
    {
        ui = this.Add(Widgets.View<RaceUi>());
        recordReplaySystem = GetComponent<RecordReplaySystem>()!;
    }

    public override void Setup() => PlaceBallsAndBegin().Forget();

    /// <summary>Waits for the work that has to end before the balls are made. Then places the balls and begins.</summary>
    private async Task PlaceBallsAndBegin()
    {
        try
        {
            var mustWait = runBeforeSetup.Exists(task => !task.IsCompleted);
            var waitingCamera = mustWait ? MakeWaitingCamera() : null;
            foreach (var task in runBeforeSetup) await task;
            if (this == null) return;

            DestroyNow(waitingCamera?.SceneObject);
            CameraManager.Instance!.RemoveAll();
            PlaceBalls();

            // An instant start skips the countdown's time unseen, so that the level's machines and scripts are as far as after a countdown.
            if (!Sandbox && StartsAtOnce) await TimeSkip.Of(LeadTime);
            if (this != null) Begin();
        }
        catch (Exception error)
        {
            GameManager.Instance?.GiveUp(error);
        }
    }

    private void PlaceBalls()
    {
        HideCursor();
        listenerSync = MakeListener();

        foreach (var player in Settings.Players) AddPlayer(player);
        PlaceAtStarts();
        if (Settings.StartPosition is { } clicked) PlaceForTry(balls[0], clicked);

        TriggerPlaced();
    }

    private void Begin()
    {
        if (Sandbox) StartRace();
        else StartTimer();
        TriggerPrepare();
        ReplayOptions.Offer(ui.Results, recordReplaySystem);
    }

    /// <summary>With a time limit, the clock counts down until the player has finished the level once. Otherwise it counts up.</summary>
    private void StartTimer()
    {
        var progress = Context.Instance.GameProgressManager;
        var levelName = Settings.Level.Name!;
        var levelTimes = progress.Current!.CampaignLevelByName(levelName)?.LevelTimes;
        var result = progress.Current.GetLevelResult(levelName);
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

    /// <summary>Starts the clock, shows the players' places and lets the balls roll.</summary>
    private void StartRaceInternal()
    {
        // A ball may have finished during the countdown, if a finish lies on its start or moves there.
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

    /// <summary>Measures how far each player is from the finish, and updates their places.</summary>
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
            // A player who has arrived stays ahead, wherever the ball rolls.
            var hasArrived = finishedBalls.ContainsKey(balls[i]);
            distances[i] = hasArrived ? 0 : Vector3.Distance(balls[i].Transform.Position, goalPosition);
        }

        foreach (var display in playerUi.Values) display.UpdatePosition(distances);
    }

    /// <summary>Sets the finish that the players race to: one that is shown, or else a hidden one that may be shown later.</summary>
    private void ChooseGoal()
    {
        if (goal is { IsAlive: true, ActiveInHierarchy: true }) return;

        if (SceneManager.FindByTag(Tags.EndCheckpoint) is { } visibleGoal)
            goal = visibleGoal;
        else if (goal is not { IsAlive: true })
            goal = SceneManager.FindAllByTag(Tags.EndCheckpoint, includeInactive: true).FirstOrDefault();
    }

    /// <summary>Looks up only after the delay where the ball comes back: an author's try may have begun on a moving platform.</summary>
    private void OnBallKilled(GameEntity ball) => After(Wait.Seconds(Delay), () =>
    {
        if (ball != null) Place(ball, ball.GetComponent<CheckpointManager>()!.LastValid);
    });

    /// <summary>Stores the ball's time. When all balls have one, the race is over.</summary>
    private void OnBallFinished(GameEntity ball)
    {
        // There is no clock in free play.
        if (finishedBalls.ContainsKey(ball) || timer == null) return;

        ball.Controllable = false;
        finishedBalls[ball] = timer.Elapsed;
        var display = playerUi[ball];
        display.Badge.Hide();
        if (finishedBalls.Count == balls.Count) RaceOver();
        if (balls.Count == 1) return;
        if (IsOver) ui.ShowLastTime(RaceTime, timer.Elapsed, Extensions.hexToColor(ball.Owner.Color));
        else display.ShowLevelTime(RaceTime, timer.Elapsed);
    }
}
