using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>
/// Stores where a ball respawns. A checkpoint is confirmed a quarter of a second after the ball touched it, if the ball was on the ground
/// for more than half of that time. So a ball that flies through a checkpoint and falls doesn't get it.
/// </summary>
public sealed class CheckpointManager : Component
{
    private const float groundCheckTime = 0.25f;
    private const float groundTouchThreashold = 0.5f;

    /// <summary>How far a ball may stick out of a checkpoint and still count as completely inside.</summary>
    private const float InsideTolerance = 0.1f;

    /// <summary>Maximum height of a respawn position above the ground. A ball survives a fall from this height.</summary>
    private const float MaxGroundDepth = 1.5f;

    /// <summary>Size of the sphere cast that searches for ground, relative to the ball. Below 1 to avoid hitting adjacent walls.</summary>
    private const float ProbeSize = 0.9f;

    /// <summary>Queue of the touched checkpoints that aren't confirmed yet, each with the position where the ball would respawn.</summary>
    private readonly Queue<Registration> checkpointPosition = new(1000);

    /// <summary>Whether the ball was on the ground, for each physics step of the last quarter of a second.</summary>
    private readonly bool[] groundTouch = new bool[(int)MathF.Ceiling(groundCheckTime / Clock.StepLength)];
    private int groundIndex;
    private Ball ball = null!;
    private GameEntity ballEntity = null!;
    private Gravity gravity = null!;

    /// <summary>The checkpoint that the ball touched last, the time of the touch, and the direction of gravity in the checkpoint.</summary>
    private (Checkpoint? Checkpoint, double Time, Vector3 Down) lastTouch;

    /// <summary>A touched checkpoint that isn't confirmed yet.</summary>
    /// <param name="ReturnPoint">Where the ball will respawn. Null if it would fall off there.</param>
    private readonly record struct Registration(Checkpoint Checkpoint, ReturnPoint? ReturnPoint, double Time);

    /// <summary>The finishes of the level, including hidden ones.</summary>
    public static List<Checkpoint> EndCheckpoints =>
        SceneManager.FindAllByTag(Tags.EndCheckpoint, includeInactive: true).ConvertAll(end => end.GetComponent<Checkpoint>()!);

    /// <summary>Where the ball respawns: at the last confirmed checkpoint, or at its start.</summary>
    public ReturnPoint LastValid { get; set; } = new(Vector3.Zero, Vector3.Down);

    public Vector3 LastValidPosition
    {
        get => LastValid.Position;
        set => LastValid = LastValid with { Position = value };
    }

    /// <summary>Raised when the ball has reached a finish. May be raised several times.</summary>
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

    /// <summary>Called in every physics step while the ball touches a checkpoint.</summary>
    /// <param name="position">The position closest to the ball at which it would be completely inside the checkpoint.</param>
    public void RegisterCheckpoint(Checkpoint checkpoint, Vector3 position)
    {
        if (!ballEntity.Alive) return;

        // The ball respawns inside the checkpoint, so store the direction of gravity there. While the ball sticks out, it may already be in
        // another gravity zone. Then keep the direction from the previous step.
        var isInside = Vector3.Distance(position, Transform.Position) < InsideTolerance;
        var isNewTouch = checkpoint != lastTouch.Checkpoint || Clock.Time > lastTouch.Time + 2 * Clock.StepLength;
        var keepsDirection = !isInside && !isNewTouch;
        var down = keepsDirection ? lastTouch.Down : gravity.Direction;
        lastTouch = (checkpoint, Clock.Time, down);

        var returnPoint = new ReturnPoint(position, down);
        checkpointPosition.Enqueue(new Registration(checkpoint, IsSafe(returnPoint) ? returnPoint : null, Clock.Time));
    }

    /// <summary>
    /// Whether a ball that respawns at this point will stay on the ground. A checkpoint may be wider than the floor below it, and a ball
    /// on the edge would roll off again and again. So there must also be ground in the direction in which the ball would roll.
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

    /// <summary>Records whether the ball is on the ground, and checks the checkpoints that it touched a quarter of a second ago.</summary>
    protected override void PhysicsStep()
    {
        // Ring buffer: the newest value replaces the oldest.
        groundIndex = (groundIndex + 1) % groundTouch.Length;
        groundTouch[groundIndex] = ball.Grounded;

        // Allow half a step of tolerance for rounding errors.
        while (checkpointPosition.TryPeek(out var oldestTouch) && Clock.Time >= oldestTouch.Time + groundCheckTime - Clock.StepLength / 2)
        {
            checkpointPosition.Dequeue();
            ConfirmIfGrounded(oldestTouch);
        }
    }

    /// <summary>Confirms a touched checkpoint if the ball was on the ground for most of the time since the touch.</summary>
    private void ConfirmIfGrounded(Registration registration)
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
