using Rollendra.Game.Data;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Plays a replay: balls that touch nothing move as the recorded ones did, at any speed and in both directions.</summary>
public sealed class ReplaySystem : Component
{
    private const float BallScale = 0.41f;

    /// <summary>A ball that moved further than this between two samples didn't roll: it was put back after a fall, or teleported.</summary>
    private const float MaxRollDistance = 3;

    /// <summary>
    /// A race puts a lost ball back after LostTime seconds. By then the ball falls faster than LostSpeed, which distinguishes its return
    /// from a teleport.
    /// </summary>
    private const float LostTime = 2, LostSpeed = 60;

    /// <summary>The balls, each with the index of its states in the snapshots.</summary>
    private readonly List<(GameEntity Ball, int StateIndex)> playerInstances = [];
    private List<Snapshot> replay = [];
    private double cumulativeTime;
    private double lastTime;

    /// <summary>The index of the later of the two samples between which the replay is now.</summary>
    private int replayIndex;

    /// <summary>
    /// 1 plays at the speed of the race, 0 stands still, and below 0 plays backwards. The whole level runs at this speed, so that a ball
    /// stays on its moving platform. Machines can't run backwards, though: after playing backwards, they no longer match the balls.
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

    /// <summary>Whether the playback waits while the level goes on.</summary>
    public bool Held { get; set; }

    /// <summary>How far the race has been played, in seconds.</summary>
    public float Time => (float)cumulativeTime;

    /// <summary>
    /// The players of a replay, each with the index of the ball's states. Of several balls in one slot, only the first counts.
    /// </summary>
    public static List<(Player Player, int StateIndex)> PlayersOf(ReplayFile replay)
    {
        var unusedPlayers = Player.Defaults;
        var players = new List<(Player, int)>();
        foreach (var (index, id) in replay.EntityIds.Index())
        {
            var (slot, name) = ReplaySeriliazer.DecodeEntityId(id);
            var player = unusedPlayers.Find(unused => unused.Slot.ToString().InvariantIgnore(slot));
            if (player is null) continue;

            unusedPlayers.Remove(player);
            player.Name = name ?? player.Name;
            players.Add((player, index));
        }

        return players;
    }

    /// <summary>Makes the balls of a replay, and shows them as they were at its beginning.</summary>
    public List<GameEntity> StartReplay(ReplayFile replay, bool isGhost)
    {
        this.replay = replay.Snapshots;
        lastTime = Clock.Time;

        // Enabled before the skins are made, so that this component updates first: the skins have to follow after their balls have moved.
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
        var direction = Held ? 0 : TimeScale < 0 ? -1 : 1;
        MoveTo(cumulativeTime + (Clock.Time - lastTime) * direction);
        lastTime = Clock.Time;
    }

    protected override void OnDestroy() => TimeScale = 1;

    /// <summary>Shows all balls as they were at this time, which usually lies between two samples.</summary>
    private void MoveTo(double time)
    {
        if (replay.Count == 0) return;

        // The first sample was taken up to a physics step after the start. If playback began there, a ghost would be ahead of its time.
        var start = Math.Max(replay[0].Time - Clock.StepLength, 0);
        cumulativeTime = Math.Max(start, Math.Min(time, replay[^1].Time));
        while (replayIndex < replay.Count - 1 && cumulativeTime > replay[replayIndex].Time) replayIndex++;
        while (replayIndex > 0 && cumulativeTime <= replay[replayIndex - 1].Time) replayIndex--;

        var before = replay[Math.Max(replayIndex - 1, 0)];
        var after = replay[replayIndex];
        var fraction = after.Time > before.Time ? (float)((cumulativeTime - before.Time) / (after.Time - before.Time)) : 1;
        fraction = Math.Clamp(fraction, 0, 1);
        var nearestSample = fraction < 0.5f ? replayIndex - 1 : replayIndex;
        foreach (var (ball, stateIndex) in playerInstances)
        {
            PlaceBetween(ball.Transform, before.States[stateIndex], after.States[stateIndex], fraction);

            // A lost ball is killed, so that its camera stays where it was lost and waits for it to come back.
            var isLost = IsLost(stateIndex, nearestSample);
            if (isLost && ball.Alive) ball.Kill();
            if (!isLost && !ball.Alive) ball.Revive();
        }
    }

    /// <summary>
    /// Whether a ball is falling into the void at a sample. A recording shows that only at the end of the fall, when the ball is put back.
    /// </summary>
    private bool IsLost(int stateIndex, int sample)
    {
        for (var i = sample + 1; i < replay.Count && replay[i].Time - replay[sample].Time < LostTime; i++)
        {
            var hasJumped = DistanceBefore(i) > MaxRollDistance;
            if (!hasJumped) continue;

            // A ball that was teleported instead didn't fall so fast before.
            return i > 1 && DistanceBefore(i - 1) > LostSpeed * (replay[i - 1].Time - replay[i - 2].Time);
        }

        return false;

        float DistanceBefore(int index) =>
            Vector3.Distance(replay[index - 1].States[stateIndex].position, replay[index].States[stateIndex].position);
    }

    private static void PlaceBetween(Transform ball, State from, State to, float fraction)
    {
        // A ball that was put back or teleported doesn't fly there.
        if (Vector3.Distance(from.position, to.position) > MaxRollDistance) fraction = fraction < 0.5f ? 0 : 1;

        // This blend takes the shorter way, so that a ball doesn't flip where its angles wrap round.
        var rotation = System.Numerics.Quaternion.Lerp(Quaternion.Euler(from.rotation), Quaternion.Euler(to.rotation), fraction);
        ball.SetPositionAndRotation(Vector3.Lerp(from.position, to.position, fraction), rotation);
    }
}
