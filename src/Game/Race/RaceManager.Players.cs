using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Race;

public sealed partial class RaceManager
{
    /// <summary>Smoothing factor of the camera in the main menu. See <see cref="SeeAllCamera.RadiusLerp"/>.</summary>
    private const float MenuCameraSmoothing = 5;
    private const int MaxPlayers = 4;

    /// <summary>Shifts the view to the left, so that the balls appear to the right of the main menu's buttons.</summary>
    private static readonly Vector3 menuOffset = new(-3, 2, -3);
    private SeeAllCamera? seeAllCamera;

    /// <summary>Creates a player's ball with its camera and display. The caller has to set its position.</summary>
    public GameEntity AddPlayer(Player player)
    {
        var ball = GameManager.Instance!.CreatePlayer(player, TeamType.Team1);
        ball.SceneObject.AddComponent<CheckpointManager>().OnLastCheckpointReached += () => OnBallFinished(ball);
        ball.OnDied += () => OnBallKilled(ball);
        ball.SceneObject.AddComponent<DeathReport>();

        AddCamera(ball);
        AddDisplay(ball);
        Join(ball);
        RefreshListenerAndHighlights();
        ball.Controllable = raceInProgress;
        return ball;
    }

    /// <summary>Adds a ball to the level behind the main menu. Places it at its start, or beside it if another ball is there.</summary>
    public void AddMenuPlayer(Player player)
    {
        var ball = AddPlayer(player);
        if (StartFor((int)player.Slot) is not { } start) return;

        var middle = SpawnPoint(start, ball);
        var spot = middle;
        if (!IsFree(middle))
        {
            var spotsBeside = Enumerable.Range(0, MaxPlayers).Select(index => middle + OffsetOnCircle(ball, index, MaxPlayers));
            spot = spotsBeside.FirstOrDefault(beside => IsFree(beside) && IsOnTrack(beside), middle);
        }

        Place(ball, spot);

        bool IsFree(Vector3 position) => balls.TrueForAll(other =>
            other == ball || Vector3.Distance(other.Transform.Position, position) >= 2 * ball.GetComponent<Ball>()!.Radius);

        bool IsOnTrack(Vector3 position)
        {
            var isBehindWall = Casts.Line(middle, position, out _);
            return !isBehindWall && Casts.Line(position, position + Vector3.Down, out _);
        }
    }

    public void RemovePlayer(GameEntity ball)
    {
        Leave(ball);
        seeAllCamera?.Targets.Remove(ball);
        if (ball.Skin != null) EngineObject.DestroyLater(ball.Skin!.SceneObject);
        EngineObject.DestroyLater(ball.SceneObject);
        RefreshListenerAndHighlights();
    }

    /// <summary>Moves the audio listener to the first ball. Highlights the balls in their players' colours if there are several.</summary>
    private void RefreshListenerAndHighlights()
    {
        listenerSync.Target = balls.Count > 0 ? balls[0].Transform : null;
        foreach (var ball in balls)
            if (ball.Skin != null) ball.Skin!.Highlight = balls.Count > 1 ? Extensions.hexToColor(ball.Owner.Color) : null;
    }

    private void AddCamera(GameEntity ball)
    {
        var hasOwnView = !Menu && Context.Settings?.CameraMode != CameraManager.Mode.Shared;
        var camera = hasOwnView ? PlayerCameras.CreateFollowing(cameraPrefab, ball) : ShareCamera(ball);
        CameraManager.Instance![ball.Owner.Slot] = camera;
        ball.Camera = camera;
    }

    /// <summary>Creates a camera that shows the level until the balls are created.</summary>
    private Camera MakeWaitingCamera()
    {
        var startPosition = Settings.StartPosition ?? StartFor(1)?.Transform.Position ?? Vector3.Zero;
        var camera = PlayerCameras.CreateStatic(cameraPrefab, startPosition);
        CameraManager.Instance![PlayerSlot.None] = camera;
        return camera;
    }

    /// <summary>Adds the ball to the targets of the shared camera, and returns that camera.</summary>
    private Camera ShareCamera(GameEntity ball)
    {
        if (seeAllCamera == null) seeAllCamera = MakeSharedCamera();
        seeAllCamera!.Targets.Add(ball);
        return seeAllCamera.Camera;
    }

    private SeeAllCamera MakeSharedCamera()
    {
        var shared = PlayerCameras.CreateShared(cameraPrefab);
        if (Menu)
        {
            shared.RadiusLerp = MenuCameraSmoothing;
            shared.SceneObject.AddComponent<MenuOffsetCamera>().Offset = menuOffset;
        }

        return shared;
    }

    private void AddDisplay(GameEntity ball)
    {
        if (Menu) return;
        var display = this.Add(playerUiPrefab());
        display.Owner = ball;
        display.Attach(ball.Camera!);
        playerUi[ball] = display;
    }

    /// <summary>Places each ball at the start for its player's number. Balls that share a start are placed in a circle.</summary>
    private void PlaceAtStarts()
    {
        var ballsWithStart = balls.Take(MaxPlayers)
            .Select((ball, index) => (Ball: ball, Start: StartFor(index + 1) ?? throw new InvalidDataException("The level has no start.")));
        foreach (var group in ballsWithStart.GroupBy(entry => entry.Start, entry => entry.Ball))
        {
            var start = group.Key;
            var ballsAtStart = group.ToList();
            foreach (var (index, ball) in ballsAtStart.Index())
            {
                var offset = ballsAtStart.Count > 1 ? OffsetOnCircle(ball, index, ballsAtStart.Count) : Vector3.Zero;
                Place(ball, SpawnPoint(start, ball) + offset);
            }
        }
    }

    /// <summary>Returns the offset of a ball from the middle of a start at which several balls are placed in a circle.</summary>
    private static Vector3 OffsetOnCircle(GameEntity ball, int index, int count)
    {
        var angle = 2 * MathF.PI / count * index;

        // This is the radius in local space. Balls are scaled down, so the circle is large enough that they don't touch each other.
        return new Vector3(MathF.Cos(angle), 0, MathF.Sin(angle)) * ball.GetComponent<SphereCollider>()!.Radius;
    }

    private static StartCheckpoint? StartFor(int player)
    {
        var starts = Starts;
        return starts.Find(start => start.StartingPlayers.Contains(player)) ?? starts.FirstOrDefault();
    }

    private static Vector3 SpawnPoint(StartCheckpoint start, GameEntity ball) =>
        start.GetComponent<Checkpoint>()!.GetCenterPositionInCheckpoint(ball.GetComponent<SphereCollider>()!);

    /// <summary>Revives a ball at the given point. It also respawns there until it reaches a checkpoint.</summary>
    private static void Place(GameEntity ball, ReturnPoint point)
    {
        ball.GetComponent<CheckpointManager>()!.LastValid = point;
        ball.Revive(point);
    }

    private static void Place(GameEntity ball, Vector3 position) => Place(ball, new ReturnPoint(position, Vector3.Down));
}
