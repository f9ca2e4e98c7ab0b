using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Race;

public sealed partial class RaceManager
{
    /// <summary>How fast the menu's camera follows the marbles, per second.</summary>
    private const float MenuFollowSpeed = 5;
    private const int MaxPlayers = 4;

    /// <summary>Shifts the view to the left, so that the marbles are seen to the right of the menu's buttons.</summary>
    private static readonly Vector3 menuOffset = new(-3, 2, -3);
    private SeeAllCamera? seeAllCamera;

    /// <summary>Makes and equips a ball; it still has to be placed.</summary>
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

    /// <summary>Adds a ball behind the menu, which can roll at once: in the middle of its start or, if that is taken, beside it.</summary>
    public void AddMenuPlayer(Player player)
    {
        var ball = AddPlayer(player);
        if (StartFor((int)player.Slot) is not { } start) return;

        var middle = SpawnPoint(start, ball);
        var spot = middle;
        if (!IsFree(middle))
        {
            var spotsBeside = Enumerable.Range(0, MaxPlayers).Select(index => middle + OffsetOnRing(ball, index, MaxPlayers));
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

    /// <summary>
    /// Updates what depends on who is in play: where the race is heard from, and the colours by which players tell their balls apart.
    /// </summary>
    private void RefreshListenerAndHighlights()
    {
        listenerSync.Target = balls.Count > 0 ? balls[0].Transform : null;
        foreach (var ball in balls)
            if (ball.Skin != null) ball.Skin!.Highlight = balls.Count > 1 ? Extensions.hexToColor(ball.Owner.Color) : null;
    }

    private void AddCamera(GameEntity ball)
    {
        var hasOwnView = !Menu && Context.Settings?.CameraMode != CameraManager.Mode.Shared;
        var camera = hasOwnView ? PlayerCameras.Chasing(cameraPrefab, ball) : ShareCamera(ball);
        CameraManager.Instance![ball.Owner.Slot] = camera;
        ball.Camera = camera;
    }

    /// <summary>Shows the level while the race waits and has no balls yet.</summary>
    private Camera MakeWaitingCamera()
    {
        var startPosition = Settings.StartPosition ?? StartFor(1)?.Transform.Position ?? Vector3.Zero;
        var camera = PlayerCameras.Resting(cameraPrefab, startPosition);
        CameraManager.Instance![PlayerSlot.None] = camera;
        return camera;
    }

    /// <summary>Adds the ball to those that one camera shows together, and returns that camera.</summary>
    private Camera ShareCamera(GameEntity ball)
    {
        if (seeAllCamera == null) seeAllCamera = MakeSharedCamera();
        seeAllCamera!.Targets.Add(ball);
        return seeAllCamera.Camera;
    }

    private SeeAllCamera MakeSharedCamera()
    {
        var shared = PlayerCameras.Shared(cameraPrefab);
        if (Menu)
        {
            shared.RadiusLerp = MenuFollowSpeed;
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

    /// <summary>Each player gets the start that lists the player's number. Players who share a start stand in a ring.</summary>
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
                var offset = ballsAtStart.Count > 1 ? OffsetOnRing(ball, index, ballsAtStart.Count) : Vector3.Zero;
                Place(ball, SpawnPoint(start, ball) + offset);
            }
        }
    }

    /// <summary>An offset from the middle of a start. The collider's unscaled radius is larger than the ball, so no two touch.</summary>
    private static Vector3 OffsetOnRing(GameEntity ball, int index, int count)
    {
        var angle = 2 * MathF.PI / count * index;
        return new Vector3(MathF.Cos(angle), 0, MathF.Sin(angle)) * ball.GetComponent<SphereCollider>()!.Radius;
    }

    private static StartCheckpoint? StartFor(int player)
    {
        var starts = Starts;
        return starts.Find(start => start.StartingPlayers.Contains(player)) ?? starts.FirstOrDefault();
    }

    private static Vector3 SpawnPoint(StartCheckpoint start, GameEntity ball) =>
        start.GetComponent<Checkpoint>()!.GetCenterPositionInCheckpoint(ball.GetComponent<SphereCollider>()!);

    /// <summary>Puts a ball somewhere, alive and at rest. Should it fall before its first checkpoint, it comes back here.</summary>
    private static void Place(GameEntity ball, ReturnPoint point)
    {
        ball.GetComponent<CheckpointManager>()!.LastValid = point;
        ball.Revive(point);
    }

    private static void Place(GameEntity ball, Vector3 position) => Place(ball, new ReturnPoint(position, Vector3.Down));
}
