using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Race;

/// <summary>Shows a replay in its level. Displays the selected players in split screen or in a shared view.</summary>
public sealed class RaceReplayManager : GameplayManager
{
    /// <summary>Smoothing factor of the shared camera. See <see cref="SeeAllCamera.RadiusLerp"/>.</summary>
    private const float SharedCameraSmoothing = 5;

    /// <summary>A template, set by the scene.</summary>
    public string cameraPrefab = "";

    private readonly Dictionary<PlayerSlot, Camera> cameras = [];
    private readonly List<GameEntity> balls = [];
    private RecordReplaySystem replaySystem = null!;
    private ReplayUi ui = null!;
    private SeeAllCamera seeAllCamera = null!;

    /// <summary>The level's original fog. Null while no shared view has changed it.</summary>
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

    /// <summary>Creates the balls of the replay with a camera for each, and starts the playback.</summary>
    public override void Setup()
    {
        var replayBalls = replaySystem.StartReplay(Settings.ReplaySettings.FileName, isGhost: false);
        if (replayBalls.Count == 0) throw new FileNotFoundException("Missing replay file.", Settings.ReplaySettings.FileName);

        foreach (var ball in replayBalls)
        {
            cameras[ball.Owner.Slot] = PlayerCameras.CreateFollowing(cameraPrefab, ball);
            ball.Revive();
            Join(ball);
            if (replayBalls.Count == 1) continue;

            ball.Skin!.Highlight = Extensions.hexToColor(ball.Owner.Color);
            ui.AddNamePlate(ball);
        }

        seeAllCamera = PlayerCameras.CreateShared(cameraPrefab);
        seeAllCamera.RadiusLerp = SharedCameraSmoothing;
        ui.Players.SetPlayers(balls.Select(ball => ball.Owner));
        MakeListener().Target = balls[0].Transform;
        TriggerPlaced();
        SkipCountdownAndPlay().Forget();
    }

    /// <summary>Starts the playback. Simulates the countdown's time first, because recordings start after the countdown.</summary>
    private async Task SkipCountdownAndPlay()
    {
        replaySystem.Replay.IsPaused = true;
        await TimeSkip.Of(RaceManager.LeadTime);

        // The player may have left the level meanwhile.
        if (!IsAlive) return;

        // The GameManager stopped game time before it built the level.
        replaySystem.Replay.IsPaused = false;
        Clock.IsHeld = false;
        TriggerStart();
    }

    /// <param name="speed">0 pauses the replay, negative values play it backwards.</param>
    public void SetSpeed(float speed) => replaySystem.Replay.TimeScale = speed;

    /// <summary>Shows these players in a shared view, or in split screen in the order of their slots.</summary>
    private void Watch(List<Player> players, bool shared)
    {
        var watched = balls.Where(ball => players.Contains(ball.Owner)).OrderBy(ball => ball.Owner.Slot).ToList();
        if (watched.Count == 0) return;

        CameraManager.Instance!.RemoveAll();
        foreach (var camera in cameras.Values) camera.Enabled = false;
        foreach (var ball in balls) ball.Camera = null;
        seeAllCamera.Targets = watched;

        // The shared camera changes the fog, but the other cameras need the level's own fog.
        if (shared) SaveFog();
        else RestoreFog();

        seeAllCamera.Enabled = shared;
        seeAllCamera.Camera.Enabled = shared;
        if (shared) seeAllCamera.Snap();
        foreach (var ball in watched) SetCamera(ball, shared ? seeAllCamera.Camera : cameras[ball.Owner.Slot]);
    }

    private void SaveFog() => levelFog ??= (Atmosphere.FogStart, Atmosphere.FogEnd);

    private void RestoreFog()
    {
        if (levelFog is not { } fog) return;
        (Atmosphere.FogStart, Atmosphere.FogEnd) = fog;
        levelFog = null;
    }

    private static void SetCamera(GameEntity ball, Camera camera)
    {
        camera.Enabled = true;
        CameraManager.Instance![ball.Owner.Slot] = camera;
        ball.Camera = camera;
    }
}
