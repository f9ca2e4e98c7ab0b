using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Race.RaceUiResultsNavigation;

namespace Rollendra.Game.Race;

/// <summary>The rules of an arena: balls push each other off until the time is up, and those that fall come back on a lift.</summary>
public sealed class ArenaManager : GameplayManager
{
    private const int MaxPlayers = 4;
    private const float ReturnDelay = 2;
    private const float LiftHeight = 9;
    private const float LiftDistance = 7.5f;

    /// <summary>No lift comes down this close to a ball at rest; otherwise the ball on the lift would end up on top of the other.</summary>
    private const float RoomBelowLift = 1;

    /// <summary>
    /// The horizontal speed below which a ball counts as at rest. Falling doesn't matter: a ball that drops from its own lift will soon lie
    /// there.
    /// </summary>
    private const float RestSpeed = 0.1f;

    /// <summary>
    /// How far computer players aim past their target. If two aimed exactly at each other, they would push until the time is up, or be
    /// stopped for as long by a bumper between them.
    /// </summary>
    private const float Slant = 0.05f;

    private static readonly Vector3 towardsCamera = new Vector3(9, 14, -9).Normalized;

    /// <summary>Templates, given by the scene.</summary>
    public string cameraPrefab = "";
    public string PlatformInstance = "";

    /// <summary>The radius of the ring on which balls start and lifts come down.</summary>
    public float radius = 4;
    public float angleOffsetDeg = 45;

    /// <summary>
    /// Balls bounce off each other far harder than in a race. Below 1.5 a fight is a clinch in which nobody falls; from 2 on the
    /// attacker flies off as often as the victim.
    /// </summary>
    public float pushMultiplier = 1.75f;
    public float minPush = 4;

    private readonly List<GameEntity> ActivePlayers = [];

    /// <summary>The lift at each spot of the ring, or null.</summary>
    private SceneObject?[] platformSpots = [];
    private IArenaMode mode = null!;
    private ArenaUi ui = null!;
    private Timer timer = null!;

    public override List<GameEntity> Players => ActivePlayers;

    public IReadOnlyDictionary<GameEntity, int> Scores => mode.PlayerScores;

    protected override void Awake() => ui = this.Add(Widgets.View<ArenaUi>());

    /// <summary>Makes the balls, puts them on the ring and starts the countdown.</summary>
    public override void Setup()
    {
        if (Settings.Players.Length is 0 or > MaxPlayers) throw new InvalidOperationException("An arena is for one to four players.");
        var start = Starts.FirstOrDefault() ?? throw new InvalidDataException("The level has no start.");

        HideCursor();
        Transform.Position = start.Transform.Position;
        mode = MakeMode(Context.Settings.ArenaMode);
        mode.OnScoreChanged += ball => ui.ScoreChanged(ball, mode.PlayerScores[ball]);

        // Two spots for each player, so that some stay free even if all come back at once.
        platformSpots = new SceneObject?[2 * Settings.Players.Length];

        var camera = MakeCamera(start.ArenaOffset);
        foreach (var (index, player) in Settings.Players.Index())
        {
            var ball = AddPlayer(player, TeamType.Team1 + index, camera);
            var angle = angleOffsetDeg + 360f * index / Settings.Players.Length + start.Rotate;
            positionPlatform(ball.GetComponent<Ball>()!.Radius, ball.SceneObject, angle);
            ball.Revive();
        }

        MakeListener().Target = ActivePlayers[0].Transform;
        TriggerPlaced();
        PrepareRace();
    }

    private static IArenaMode MakeMode(ArenaMode kind) => kind switch
    {
        ArenaMode.Hit => new HitArenaMode(),
        ArenaMode.Survive => new SurvivorArenaMode(),
        _ => throw new ArgumentOutOfRangeException(nameof(kind), kind, null),
    };

    private Camera MakeCamera(float distance)
    {
        var camera = Camera.Main ?? TemplateRegistry.Create(cameraPrefab).GetComponent<Camera>()!;
        var follow = camera.GetComponent<Follow>()!;
        follow.Following = Transform;
        follow.Offset = towardsCamera * distance;
        camera.Transform.Position = Transform.Position + follow.Offset;
        return camera;
    }

    /// <summary>Makes the ball of a player, which can't be steered yet.</summary>
    private GameEntity AddPlayer(Player player, TeamType team, Camera camera)
    {
        CameraManager.Instance![player.Slot] = camera;
        var ball = GameManager.Instance!.CreatePlayer(player, team);
        ball.Camera = camera;
        ball.Controllable = false;
        ball.Skin!.Highlight = Extensions.hexToColor(player.Color);
        ball.SceneObject.AddComponent<LastTouch>();
        ball.OnDied += () => OnBallKilled(ball);

        var body = ball.GetComponent<Ball>()!;
        body.collisionForceMultiplier = pushMultiplier;
        body.collisionMinForce = minPush;
        if (ball.GetComponent<ComputerController>() is { } computer) computer.Slant = Slant;

        mode.PlayerScores[ball] = 0;
        Join(ball);
        return ball;
    }

    private void PrepareRace()
    {
        Context.Instance.GameProgressManager.Save();
        timer = SceneObject.GetOrAddComponent<Timer>();
        timer.OnTimeEnd += EndRace;
        timer.OnTimeTick += time => ui.Timer.Time = time;
        timer.StopTimer();
        timer.Direction = DirectionType.Decrement;
        timer.SetInitialTime(Context.Settings.ArenaTime);
        StartCountdown(ArenaUi.Countdown, ShowStart, StartRace);
    }

    private void ShowStart()
    {
        foreach (var (ball, score) in mode.PlayerScores) ui.ScoreChanged(ball, score);
        ui.ShowMessage(Settings.Level.Name!, 1);
        ui.StartArena();
    }

    private void StartRace()
    {
        timer.StartTimer();
        foreach (var ball in ActivePlayers) ball.Controllable = true;
    }

    /// <summary>Stops the balls, and shows the podium and the buttons.</summary>
    private void EndRace()
    {
        TriggerOver();
        ShowCursor();
        timer.StopTimer();
        foreach (var ball in ActivePlayers) ball.Controllable = false;

        ui.HideTime(animate: true);
        ui.ShowScores([.. mode.PlayerScores.Select(entry => (entry.Key, entry.Value))]);
        ShowNavigation();
    }

    private void ShowNavigation()
    {
        var next = Context.Instance.GameProgressManager.Current!.GetNextUnlockedLevel(Settings.Level.Name!)?.Level;
        ui.Navigation.AddNavLeft(LevelLoader.Instance.LoadMenu, MenuIcon, focus: false);
        ui.Navigation.AddNavRight(LevelLoader.Instance.ReloadScene, AgainIcon, focus: next == null);
        if (next != null) ui.Navigation.AddNavRight(() => LevelLoader.Load(level: next), NextIcon, focus: true);
        ui.Navigation.Show();
    }

    private void OnBallKilled(GameEntity ball)
    {
        StartRoutine(RevivePlayer(ball, ReturnDelay));
        var touch = ball.GetComponent<LastTouch>()!;
        var attacker = touch.LastContact;
        touch.DeleteLastContact();
        if (!IsOver) mode.Score(ball, attacker);
    }

    private IEnumerator<Wait> RevivePlayer(GameEntity ball, float delay)
    {
        yield return Wait.Seconds(delay);

        // The lift is made first, so that the ball comes back at it: skins that draw trails begin them where the ball comes back.
        var (spot, lift) = MakeLift();
        ball.Revive(new ReturnPoint(lift.Transform.Position, Vector3.Down));
        placePlayer(ball, lift, spot);
    }

    /// <summary>Makes a lift above a free spot that is as far as possible from those that are taken.</summary>
    private (int Spot, SceneObject Lift) MakeLift()
    {
        bool[] freeSpots = [.. platformSpots.Select((lift, index) => lift is null && IsClear(index))];

        // The first spot, if none is free.
        var spot = PositionChooser.ChoosePosition(freeSpots).FirstOrDefault();

        var lift = TemplateRegistry.Create(PlatformInstance);
        var levelMaterials = GameManager.Instance!.LevelRoot!.GetComponent<BlockContext>()?.ResourceManager?.MaterialProvider;
        var lookOfLift = lift.GetComponentInChildren<RendererFragment>()!;
        lookOfLift.Setup(levelMaterials, null, null, null);

        // Even without attributes, loading replaces the lift's materials by the level's materials of the same names.
        lookOfLift.Load([]);
        positionPlatform(LiftHeight, lift, AngleOf(spot));
        return (spot, lift);
    }

    /// <summary>Whether no ball rests where a lift would come down.</summary>
    private bool IsClear(int spot)
    {
        var landing = PointOnRing(0, AngleOf(spot));
        return !ActivePlayers.Exists(ball => ball.Alive && IsAtRest(ball) && IsBelowLift(ball));

        bool IsAtRest(GameEntity ball) => ball.GetComponent<Rigidbody>()!.Velocity.SetY(0).Length < RestSpeed;
        bool IsBelowLift(GameEntity ball) => (ball.Transform.Position - landing).SetY(0).Length < RoomBelowLift;
    }

    private float AngleOf(int spot) => 360f * spot / platformSpots.Length;

    /// <summary>Lets the lift carry the ball down. The spot is free again when the lift is gone.</summary>
    private void placePlayer(GameEntity ball, SceneObject lift, int spot)
    {
        platformSpots[spot] = lift;
        var platform = lift.GetComponentInChildren<Platform>()!;
        platform.Distance = LiftDistance;
        platform.SetTarget(ball.Transform, () =>
        {
            platformSpots[spot] = null;
            DestroyLater(lift);
        });
    }

    private void positionPlatform(float height, SceneObject item, float angleDegrees) =>
        item.Transform.Position = PointOnRing(height, angleDegrees);

    private Vector3 PointOnRing(float height, float degrees)
    {
        var (sine, cosine) = MathF.SinCos(float.DegreesToRadians(degrees));
        return Transform.Position + new Vector3(cosine * radius, height, sine * radius);
    }
}
