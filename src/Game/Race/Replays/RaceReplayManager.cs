using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Race;

/// <summary>Shows a replay in its level: the chosen players each in a view of their own, or all in one.</summary>
public sealed class RaceReplayManager : GameplayManager
{
    /// <summary>How fast the shared view follows the balls, per second.</summary>
    private const float SharedFollowSpeed = 5;

    /// <summary>A template, given by the scene.</summary>
    public string cameraPrefab = "";

    private readonly Dictionary<PlayerSlot, Camera> cameras = [];
    private readonly List<GameEntity> balls = [];
    private RecordReplaySystem replaySystem = null!;
    private ReplayUi ui = null!;
    private SeeAllCamera seeAllCamera = null!;
    private (float Start, float End)? levelFog;

    public override List<GameEntity> Players => balls;

    protected override void Awake()
    {
        replaySystem = GetComponent<RecordReplaySystem>()!;
        ui = this.Add(Widgets.View<ReplayUi>());
        ui.Controls.OnPlaybackSpeedChanged += SetSpeed;
        ui.Players.OnSelectionChanged += chosen => Watch(chosen.Players, chosen.Shared);
    }

    protected override void AfterUpdate() => ui.Time = replaySystem.Replay.Time;

    /// <summary>Makes the balls of the replay with a camera for each, and begins to play.</summary>
    public override void Setup()
    {
        var replayBalls = replaySystem.StartReplay(Settings.ReplaySettings.FileName, isGhost: false);
        if (replayBalls.Count == 0) throw new FileNotFoundException("Missing replay file.", Settings.ReplaySettings.FileName);

        foreach (var ball in replayBalls)
        {
            cameras[ball.Owner.Slot] = PlayerCameras.Chasing(cameraPrefab, ball);
            ball.Revive();
            Join(ball);
            if (replayBalls.Count == 1) continue;

            ball.Skin!.Highlight = Extensions.hexToColor(ball.Owner.Color);
            ui.AddNamePlate(ball);
        }

        seeAllCamera = PlayerCameras.Shared(cameraPrefab);
        seeAllCamera.RadiusLerp = SharedFollowSpeed;
        ui.Players.SetPlayers(balls.Select(ball => ball.Owner));
        MakeListener().Target = balls[0].Transform;
        TriggerPlaced();
        SkipCountdownAndPlay().Forget();
    }

    /// <summary>Recordings begin after the countdown, so the level skips that time. Otherwise moving platforms would come late.</summary>
    private async Task SkipCountdownAndPlay()
    {
        replaySystem.Replay.Held = true;
        await TimeSkip.Of(RaceManager.LeadTime);
        if (this == null) return;

        replaySystem.Replay.Held = false;
        Clock.IsHeld = false;
        TriggerStart();
    }

    /// <param name="speed">0 stands still, below 0 plays backwards.</param>
    public void SetSpeed(float speed) => replaySystem.Replay.TimeScale = speed;

    /// <summary>
    /// Lets the cameras follow these players, each in a view of their own or all in one. The views lie on the screen in the order of the
    /// slots.
    /// </summary>
    private void Watch(List<Player> players, bool shared)
    {
        var watched = balls.Where(ball => players.Contains(ball.Owner)).OrderBy(ball => ball.Owner.Slot).ToList();
        if (watched.Count == 0) return;

        CameraManager.Instance!.RemoveAll();
        foreach (var camera in cameras.Values) camera.Enabled = false;
        foreach (var ball in balls) ball.Camera = null;
        seeAllCamera.Targets = watched;
        KeepOrRestoreFog(shared);
        seeAllCamera.Enabled = shared;
        seeAllCamera.Camera.Enabled = shared;
        if (shared) seeAllCamera.Snap();
        foreach (var ball in watched) SetCamera(ball, shared ? seeAllCamera.Camera : cameras[ball.Owner.Slot]);
    }

    /// <summary>The shared view moves the fog along with itself; for the other views the level's own fog is restored.</summary>
    private void KeepOrRestoreFog(bool shared)
    {
        if (shared)
        {
            levelFog ??= (Atmosphere.FogStart, Atmosphere.FogEnd);
        }
        else if (levelFog is { } fog)
        {
            (Atmosphere.FogStart, Atmosphere.FogEnd) = fog;
            levelFog = null;
        }
    }

    private static void SetCamera(GameEntity ball, Camera camera)
    {
        camera.Enabled = true;
        CameraManager.Instance![ball.Owner.Slot] = camera;
        ball.Camera = camera;
    }
}
