using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>
/// Remembers where a ball comes back after its death. A checkpoint counts a quarter of a second after the touch, and only if the ball
/// rolled on the ground for more than half of that time: a ball that flies through it and falls hasn't earned it.
/// </summary>
public sealed class CheckpointManager : Component
{
    private const float groundCheckTime = 0.25f;
    private const float groundTouchThreashold = 0.5f;

    /// <summary>The largest distance at which a ball still counts as being at the position that a checkpoint offers.</summary>
    private const float Near = 0.1f;

    /// <summary>How far the ground may be below the position where a ball comes back. A ball survives a fall of this height.</summary>
    private const float Drop = 1.5f;

    private readonly Queue<Registration> checkpointPosition = new(1000);
    private readonly bool[] groundTouch = new bool[(int)MathF.Ceiling(groundCheckTime / Clock.StepLength)];
    private int groundIndex;
    private Ball ball = null!;
    private GameEntity ballEntity = null!;
    private Gravity gravity = null!;

    /// <summary>
    /// The checkpoint that the ball is in, when it was last there, and the direction of gravity where it was last completely inside.
    /// </summary>
    private (Checkpoint? Checkpoint, double Time, Vector3 Down) stay;

    /// <summary>A touch of a checkpoint, with the place and gravity of that moment: later events don't change them.</summary>
    /// <param name="Place">Null if a ball that came back there would only fall.</param>
    private readonly record struct Registration(Checkpoint Checkpoint, ReturnPoint? Place, double Time);

    /// <summary>Reaching one of these ends the race for the ball. Includes hidden ones, and those that are made during the race.</summary>
    public static List<Checkpoint> EndCheckpoints =>
        SceneManager.FindAllByTag(Tags.EndCheckpoint, includeInactive: true).ConvertAll(end => end.GetComponent<Checkpoint>()!);

    /// <summary>Where the ball comes back.</summary>
    public ReturnPoint LastValid { get; set; } = new(Vector3.Zero, Vector3.Down);

    public Vector3 LastValidPosition
    {
        get => LastValid.Position;
        set => LastValid = LastValid with { Position = value };
    }

    /// <summary>Raised each time a touch of a finish is confirmed.</summary>
    public event Action OnLastCheckpointReached = Nothing;

    protected override void Awake()
    {
        ball = GetComponent<Ball>()!;
        ballEntity = GetComponent<GameEntity>()!;
        gravity = GetComponent<Gravity>()!;
        ballEntity.OnEntityKilled += Forget;
    }

    protected override void OnDestroy() => ballEntity.OnEntityKilled -= Forget;

    private void Forget(Vector3 force)
    {
        Array.Clear(groundTouch);
        checkpointPosition.Clear();
    }

    /// <summary>Called in every step while the ball is in the checkpoint's volume.</summary>
    public void RegisterCheckpoint(Checkpoint checkpoint, Vector3 position)
    {
        if (!ballEntity.Alive) return;

        // For a ball that is halfway out, the checkpoint offers a position further inside. The gravity zone that pulls the ball by now may
        // not reach there, so the earlier direction is kept.
        var isThere = Vector3.Distance(position, Transform.Position) < Near;
        var isNew = checkpoint != stay.Checkpoint || Clock.Time > stay.Time + 2 * Clock.StepLength;
        stay = (checkpoint, Clock.Time, isThere || isNew ? gravity.Direction : stay.Down);
        var place = new ReturnPoint(position, stay.Down);
        checkpointPosition.Enqueue(new Registration(checkpoint, IsSafe(place) ? place : null, Clock.Time));
    }

    /// <summary>
    /// A checkpoint's volume may be wider than its floor. A ball that came back on the floor's edge would roll off again and again, so
    /// there has to be ground not only below the place, but also where the ball would roll to.
    /// </summary>
    private bool IsSafe(ReturnPoint place)
    {
        var radius = ball.Radius;
        if (!IsGroundBelow(place.Position, out var ground)) return false;
        var way = ground.Normal.ProjectOnPlane(place.Down);
        return way.Length < 0.001f || IsGroundBelow(place.Position + way.Normalized * radius, out _);

        bool IsGroundBelow(Vector3 from, out CastHit hit) => Casts.Sphere(from, radius * 0.9f, place.Down, out hit, Drop);
    }

    protected override void PhysicsStep()
    {
        groundTouch[++groundIndex % groundTouch.Length] = ball.Grounded;

        // Half a step of tolerance, since a sum of steps is never exactly a quarter of a second.
        while (checkpointPosition.TryPeek(out var next) && Clock.Time >= next.Time + groundCheckTime - Clock.StepLength / 2)
        {
            checkpointPosition.Dequeue();
            Judge(next);
        }
    }

    private void Judge(Registration registration)
    {
        var touched = 0;
        foreach (var sample in groundTouch) touched += sample ? 1 : 0;
        if (touched <= groundTouch.Length * groundTouchThreashold) return;

        LastValid = registration.Place ?? LastValid;
        if (registration.Checkpoint.Tag == Tags.EndCheckpoint) OnLastCheckpointReached();
    }

    private static void Nothing() { }
}
