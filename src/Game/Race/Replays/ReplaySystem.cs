using Rollendra.Game.Data;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Plays a replay at any speed, forwards or backwards. The balls follow the recording and have no collisions.</summary>
public sealed class ReplaySystem : Component
{
    private const float BallScale = 0.41f;

    /// <summary>If a ball moves further than this between two snapshots, it has respawned or was teleported.</summary>
    private const float MaxRollDistance = 3;

    /// <summary>A ball that fell off the level counts as dead for this many seconds before it respawns.</summary>
    private const float LostTime = 2;

    /// <summary>A ball that was faster than this before it jumped to another position has fallen off the level.</summary>
    private const float LostSpeed = 60;

    /// <summary>The balls, each with the index of its states in the snapshots.</summary>
    private readonly List<(GameEntity Ball, int StateIndex)> playerInstances = [];
    private List<Snapshot> replay = [];

    /// <summary>Current playback position in seconds.</summary>
    private double cumulativeTime;

    /// <summary>Game time of the previous frame.</summary>
    private double lastTime;

    /// <summary>Index of the first snapshot that isn't before the playback position.</summary>
    private int replayIndex;

    /// <summary>
    /// Playback speed: 1 is normal, 0 pauses, and negative values play backwards. The level runs at the same speed, so that balls stay on
    /// moving platforms. But the level can't run backwards, so platforms and balls no longer match after playing backwards.
    /// </summary>
    public float TimeScale
    {
        get;
        set
        {
            field = value;
            Clock.Pace = MathF.Abs(value);
        }
    } = 1;

    /// <summary>Pauses the playback without pausing the level.</summary>
    public bool IsPaused { get; set; }

    /// <summary>Current playback position in seconds.</summary>
    public float Time => (float)cumulativeTime;

    /// <summary>
    /// Returns the players of a replay, each with the index of their ball in the snapshots. If several balls have the same player slot,
    /// only the first one is included.
    /// </summary>
    public static List<(Player Player, int StateIndex)> PlayersOf(ReplayFile replay)
    {
        // Defaults returns a new list with new players each time, so they can be modified here.
        var unusedPlayers = Player.Defaults;
        var players = new List<(Player, int)>();
        foreach (var (index, id) in replay.EntityIds.Index())
        {
            var (slot, name) = ReplaySeriliazer.DecodeEntityId(id);
            var player = unusedPlayers.Find(unused => unused.Slot.ToString().Equals(slot, StringComparison.InvariantCultureIgnoreCase));
            if (player is null) continue;

            unusedPlayers.Remove(player);
            player.Name = name ?? player.Name;
            players.Add((player, index));
        }

        return players;
    }

    /// <summary>Creates the balls of a replay and places them at their first position.</summary>
    public List<GameEntity> StartReplay(ReplayFile replay, bool isGhost)
    {
        this.replay = replay.Snapshots;
        lastTime = Clock.Time;

        // Enable this component before creating the skins, so that it is updated first. Otherwise, the skins would lag behind the balls.
        Enabled = true;
        var balls = new List<GameEntity>();
        foreach (var (player, stateIndex) in PlayersOf(replay))
        {
            var ball = MakeBall(player);
            balls.Add(ball);
            playerInstances.Add((ball, stateIndex));
        }

        MoveTo(0);
        foreach (var ball in balls)
        {
            if (isGhost) Context.Instance.SkinManager.SetSkinUnchecked(ball, "ghost");
            else Context.Instance.SkinManager.SetCurrentSkin(ball, ball.Owner.Slot);
        }

        return balls;
    }

    private static GameEntity MakeBall(Player player)
    {
        var ball = new SceneObject("Replay Ball " + player.Name).AddComponent<GameEntity>();
        ball.Owner = player;
        ball.Transform.LocalScale = Vector3.One * BallScale;
        return ball;
    }

    protected override void Awake() => Enabled = false;

    protected override void Update()
    {
        // The speed of the playback is already included in the game time, except for the direction.
        var direction = IsPaused ? 0 : TimeScale < 0 ? -1 : 1;
        MoveTo(cumulativeTime + (Clock.Time - lastTime) * direction);
        lastTime = Clock.Time;
    }

    protected override void OnDestroy() => TimeScale = 1;

    /// <summary>Seeks to the given time. Interpolates the positions of the balls between two snapshots.</summary>
    private void MoveTo(double time)
    {
        if (replay.Count == 0) return;

        // The first snapshot may be up to one physics step after the start of the race. Starting there would put a ghost ahead.
        var start = Math.Max(replay[0].Time - Clock.StepLength, 0);
        cumulativeTime = Math.Max(start, Math.Min(time, replay[^1].Time));
        while (replayIndex < replay.Count - 1 && cumulativeTime > replay[replayIndex].Time) replayIndex++;
        while (replayIndex > 0 && cumulativeTime <= replay[replayIndex - 1].Time) replayIndex--;

        var before = replay[Math.Max(replayIndex - 1, 0)];
        var after = replay[replayIndex];
        var fraction = after.Time > before.Time ? (float)((cumulativeTime - before.Time) / (after.Time - before.Time)) : 1;
        fraction = Math.Clamp(fraction, 0, 1);
        var nearestIndex = fraction < 0.5f ? replayIndex - 1 : replayIndex;
        foreach (var (ball, stateIndex) in playerInstances)
        {
            Interpolate(ball.Transform, before.States[stateIndex], after.States[stateIndex], fraction);

            // Kill a ball that falls off the level, so that its camera stops following it until it respawns.
            var isLost = IsLost(stateIndex, nearestIndex);
            if (isLost && ball.Alive) ball.Kill();
            if (!isLost && !ball.Alive) ball.Revive();
        }
    }

    /// <summary>Whether a ball has fallen off the level. Recordings don't store this, so search for the respawn that follows.</summary>
    private bool IsLost(int stateIndex, int snapshot)
    {
        for (var i = snapshot + 1; i < replay.Count && replay[i].Time - replay[snapshot].Time < LostTime; i++)
        {
            var hasJumped = DistanceMoved(i) > MaxRollDistance;
            if (!hasJumped) continue;

            // The ball respawned if it was falling fast before the jump. Otherwise, it was teleported.
            var previous = i - 1;
            return previous > 0 && DistanceMoved(previous) > LostSpeed * (replay[previous].Time - replay[previous - 1].Time);
        }

        return false;

        // Returns the distance from the previous snapshot.
        float DistanceMoved(int index) =>
            Vector3.Distance(replay[index - 1].States[stateIndex].position, replay[index].States[stateIndex].position);
    }

    private static void Interpolate(Transform ball, State from, State to, float fraction)
    {
        // Don't interpolate the position if the ball respawned or was teleported.
        if (Vector3.Distance(from.position, to.position) > MaxRollDistance) fraction = fraction < 0.5f ? 0 : 1;

        // Interpolate quaternions instead of angles, so that the ball doesn't spin around between 359 and 0 degrees.
        var rotation = System.Numerics.Quaternion.Lerp(Quaternion.Euler(from.rotation), Quaternion.Euler(to.rotation), fraction);
        ball.SetPositionAndRotation(Vector3.Lerp(from.position, to.position, fraction), rotation);
    }
}
