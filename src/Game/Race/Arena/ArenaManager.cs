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

/// <summary>Runs an arena match, in which balls push each other off the edge. Fallen balls return on a moving platform.</summary>
public sealed class ArenaManager : GameplayManager
{
    private const int MaxPlayers = 4;
    private const float ReturnDelay = 2;

    /// <summary>Height above the circle at which a platform appears with a returning ball.</summary>
    private const float PlatformHeight = 9;
    private const float DescentDistance = 7.5f;

    /// <summary>Platforms avoid spots with a resting ball closer than this. Otherwise one ball would land on top of the other.</summary>
    private const float LandingClearance = 1;

    /// <summary>Horizontal speed below which a ball counts as resting, even while it drops from its platform.</summary>
    private const float RestSpeed = 0.1f;

    /// <summary>Makes computer players aim slightly past their target. Otherwise, two of them could block each other forever.</summary>
    private const float ComputerAimOffset = 0.05f;

    private static readonly Vector3 towardsCamera = new Vector3(9, 14, -9).Normalized;

    /// <summary>Templates, set by the scene.</summary>
    public string cameraPrefab = "";
    public string PlatformInstance = "";

    /// <summary>Radius of the circle on which balls start and platforms land.</summary>
    public float radius = 4;
    public float angleOffsetDeg = 45;

    /// <summary>
    /// Scales the force of collisions between balls, which is much stronger than in a race. Below 1.5, balls hardly ever push each other
    /// off. From 2 on, attackers fall as often as their victims.
    /// </summary>
    public float pushMultiplier = 1.75f;
    public float minPush = 4;

    private readonly List<GameEntity> ActivePlayers = [];

    /// <summary>The platform above each landing spot, or null if there is none. The spots are evenly spaced on the circle.</summary>
    private SceneObject?[] platformSpots = [];
    private IArenaMode mode = null!;
    private ArenaUi ui = null!;
    private Timer timer = null!;

    public override List<GameEntity> Players => ActivePlayers;

    public IReadOnlyDictionary<GameEntity, int> Scores => mode.PlayerScores;

    protected override void Awake() => ui = this.Add(Widgets.View<ArenaUi>());

    /// <summary>Creates the balls, places them on the circle and starts the countdown.</summary>
    public override void Setup()
    {
        if (Settings.Players.Length is 0 or > MaxPlayers) throw new InvalidOperationException("An arena is for one to four players.");
        var start = Starts.FirstOrDefault() ?? throw new InvalidDataException("The level has no start.");

        HideCursor();
        Transform.Position = start.Transform.Position;
        mode = MakeMode(Context.Settings.ArenaMode);
        mode.OnScoreChanged += ball => ui.ScoreChanged(ball, mode.PlayerScores[ball]);

        // Two spots per player, so that some stay free even if all players return at the same time.
        platformSpots = new SceneObject?[2 * Settings.Players.Length];

        var camera = MakeCamera(start.ArenaOffset);
        foreach (var (index, player) in Settings.Players.Index())
        {
            var ball = AddPlayer(player, TeamType.Team1 + index, camera);
            var angle = angleOffsetDeg + 360f * index / Settings.Players.Length + start.Rotate;
            ball.Transform.Position = PointOnCircle(ball.GetComponent<Ball>()!.Radius, angle);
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

    /// <summary>Creates a player's ball. The player can't control it before the countdown ends.</summary>
    private GameEntity AddPlayer(Player player, TeamType team, Camera camera)
    {
        CameraManager.Instance![player.Slot] = camera;
        var entity = GameManager.Instance!.CreatePlayer(player, team);
        entity.Camera = camera;
        entity.Controllable = false;
        entity.Skin!.Highlight = Extensions.hexToColor(player.Color);
        entity.SceneObject.AddComponent<LastTouch>();
        entity.OnDied += () => OnBallKilled(entity);

        var ball = entity.GetComponent<Ball>()!;
        ball.collisionForceMultiplier = pushMultiplier;
        ball.collisionMinForce = minPush;
        if (entity.GetComponent<ComputerController>() is { } computer) computer.AimOffset = ComputerAimOffset;

        mode.PlayerScores[entity] = 0;
        Join(entity);
        return entity;
    }

    private void PrepareRace()
    {
        // Loading the campaign has added an empty result for each new level, but hasn't saved them yet.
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

    /// <summary>Ends the match: takes control from the players, and shows the podium and the navigation buttons.</summary>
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

        // Revive the ball at the platform, because some skins start to draw a trail at the position of the revival.
        var spot = ChooseLandingSpot();
        var platform = CreatePlatform(spot);
        ball.Revive(new ReturnPoint(platform.Transform.Position, Vector3.Down));
        placePlayer(ball, platform, spot);
    }

    /// <summary>Returns a free spot as far as possible from the occupied ones, or the first spot if none is free.</summary>
    private int ChooseLandingSpot()
    {
        bool[] freeSpots = [.. platformSpots.Select((platform, spot) => platform is null && IsClear(spot))];
        return PositionChooser.ChoosePosition(freeSpots).FirstOrDefault(defaultValue: 0);
    }

    /// <summary>Creates a platform above a landing spot.</summary>
    private SceneObject CreatePlatform(int spot)
    {
        var platform = TemplateRegistry.Create(PlatformInstance);
        UseLevelMaterials(platform);
        positionPlatform(PlatformHeight, platform, AngleOf(spot));
        return platform;
    }

    /// <summary>Replaces the platform's materials with the level's materials of the same names.</summary>
    private static void UseLevelMaterials(SceneObject platform)
    {
        var levelMaterials = GameManager.Instance!.LevelRoot!.GetComponent<BlockContext>()?.ResourceManager?.MaterialProvider;
        var renderer = platform.GetComponentInChildren<RendererFragment>()!;

        // A platform has no scripts, GUIDs or log. Load() applies the level's materials even without stored attributes.
        renderer.Setup(levelMaterials, null, null, null);
        renderer.Load([]);
    }

    /// <summary>Whether no ball rests where a platform would land.</summary>
    private bool IsClear(int spot)
    {
        var landing = PointOnCircle(0, AngleOf(spot));
        return !ActivePlayers.Exists(ball => ball.Alive && IsResting(ball) && IsNearLanding(ball));

        bool IsResting(GameEntity ball) => ball.GetComponent<Rigidbody>()!.Velocity.SetY(0).Length < RestSpeed;
        bool IsNearLanding(GameEntity ball) => (ball.Transform.Position - landing).SetY(0).Length < LandingClearance;
    }

    private float AngleOf(int spot) => 360f * spot / platformSpots.Length;

    /// <summary>Lets the platform carry the ball down. The spot becomes free when the platform disappears.</summary>
    private void placePlayer(GameEntity ball, SceneObject platformObject, int spot)
    {
        platformSpots[spot] = platformObject;
        var platform = platformObject.GetComponentInChildren<Platform>()!;
        platform.Distance = DescentDistance;
        platform.SetTarget(ball.Transform, () =>
        {
            platformSpots[spot] = null;
            DestroyLater(platformObject);
        });
    }

    private void positionPlatform(float height, SceneObject platform, float angleDegrees) =>
        platform.Transform.Position = PointOnCircle(height, angleDegrees);

    private Vector3 PointOnCircle(float height, float degrees)
    {
        var (sine, cosine) = MathF.SinCos(float.DegreesToRadians(degrees));
        return Transform.Position + new Vector3(cosine * radius, height, sine * radius);
    }
}
