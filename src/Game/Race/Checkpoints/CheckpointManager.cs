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
    private const float PositionTolerance = 0.1f;

    /// <summary>How far the ground may be below the position where a ball comes back. A ball survives a fall of this height.</summary>
    private const float MaxGroundDepth = 1.5f;

    /// <summary>Makes the sphere that looks for ground smaller than the ball, so that it misses a wall that the ball touches.</summary>
    private const float ProbeSize = 0.9f;

    private readonly Queue<Registration> checkpointPosition = new(1000);
    private readonly bool[] groundTouch = new bool[(int)MathF.Ceiling(groundCheckTime / Clock.StepLength)];
    private int groundIndex;
    private Ball ball = null!;
    private GameEntity ballEntity = null!;
    private Gravity gravity = null!;

    /// <summary>
    /// The checkpoint that the ball is in, when it was last there, and the direction of gravity where it was last completely inside.
    /// </summary>
    private (Checkpoint? Checkpoint, double Time, Vector3 Down) lastTouch;

    /// <summary>A touch of a checkpoint, with the position and gravity of that moment: later events don't change them.</summary>
    /// <param name="ReturnPoint">Null if a ball that came back there would only fall.</param>
    private readonly record struct Registration(Checkpoint Checkpoint, ReturnPoint? ReturnPoint, double Time);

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
        ballEntity.OnEntityKilled += ForgetTouches;
    }

    protected override void OnDestroy() => ballEntity.OnEntityKilled -= ForgetTouches;

    private void ForgetTouches(Vector3 force)
    {
        Array.Clear(groundTouch);
        checkpointPosition.Clear();
    }

    /// <summary>Notes where the ball could come back. Called in every step while the ball is in the checkpoint's volume.</summary>
    public void RegisterCheckpoint(Checkpoint checkpoint, Vector3 position)
    {
        if (!ballEntity.Alive) return;

        // For a ball that is halfway out, the checkpoint offers a position further inside. The gravity zone that pulls the ball by now may
        // not reach there, so the earlier direction is kept.
        var isInside = Vector3.Distance(position, Transform.Position) < PositionTolerance;
        var isNewTouch = checkpoint != lastTouch.Checkpoint || Clock.Time > lastTouch.Time + 2 * Clock.StepLength;
        var down = isInside || isNewTouch ? gravity.Direction : lastTouch.Down;
        lastTouch = (checkpoint, Clock.Time, down);

        var returnPoint = new ReturnPoint(position, down);
        checkpointPosition.Enqueue(new Registration(checkpoint, IsSafe(returnPoint) ? returnPoint : null, Clock.Time));
    }

    /// <summary>
    /// Whether a ball that comes back at this point will stay on the floor. A checkpoint's volume may be wider than its floor, and a ball
    /// on the floor's edge would roll off again and again. So there has to be ground not only below the position, but also where the ball
    /// would roll to.
    /// </summary>
    private bool IsSafe(ReturnPoint point)
    {
        if (!IsGroundBelow(point.Position, out var ground)) return false;

        var downhill = ground.Normal.ProjectOnPlane(point.Down);
        var isLevel = downhill.Length < 0.001f;
        return isLevel || IsGroundBelow(point.Position + downhill.Normalized * ball.Radius, out _);

        bool IsGroundBelow(Vector3 position, out CastHit hit) =>
            Casts.Sphere(position, ball.Radius * ProbeSize, point.Down, out hit, MaxGroundDepth);
    }

    /// <summary>Notes whether the ball is on the ground, and decides on the touches that are a quarter of a second old.</summary>
    protected override void PhysicsStep()
    {
        // The newest value replaces the oldest, so the array always holds the last quarter of a second.
        groundIndex = (groundIndex + 1) % groundTouch.Length;
        groundTouch[groundIndex] = ball.Grounded;

        // Half a step of tolerance, since a sum of steps is never exactly a quarter of a second.
        while (checkpointPosition.TryPeek(out var next) && Clock.Time >= next.Time + groundCheckTime - Clock.StepLength / 2)
        {
            checkpointPosition.Dequeue();
            AcceptIfRolled(next);
        }
    }

    /// <summary>Lets a touch count if the ball rolled on the ground for most of the time since then.</summary>
    private void AcceptIfRolled(Registration registration)
    {
        var stepsOnGround = 0;
        foreach (var wasGrounded in groundTouch)
            if (wasGrounded) stepsOnGround++;
        if (stepsOnGround <= groundTouch.Length * groundTouchThreashold) return;

        if (registration.ReturnPoint is { } returnPoint) LastValid = returnPoint;
        if (registration.Checkpoint.Tag == Tags.EndCheckpoint) OnLastCheckpointReached();
    }

    private static void Nothing() { }
}
