using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>
/// Remembers where a ball comes back after its death. A checkpoint counts a quarter of a second later, and only if the ball rolled on
/// the ground for more than half of that time: who flies through it and falls has not earned it.
/// </summary>
public sealed class CheckpointManager : Component
{
    private const float groundCheckTime = 0.25f;
    private const float groundTouchThreashold = 0.5f;

    private readonly Queue<Registration> checkpointPosition = new(1000);
    private readonly bool[] groundTouch = new bool[(int)MathF.Ceiling(groundCheckTime / Clock.StepLength)];
    private int groundIndex;
    private Ball ball = null!;
    private GameEntity ballEntity = null!;
    private Gravity gravity = null!;

    /// <summary>Which way was down at the last valid position.</summary>
    private Vector3 validGravity = Vector3.Down;

    private readonly record struct Registration(Checkpoint Checkpoint, Vector3 Position, double Time);

    /// <summary>Reaching one of these ends the race for the ball.</summary>
    public List<Checkpoint> EndCheckpoints { get; } = [];

    public Vector3 LastValidPosition { get; set; }

    /// <summary>Raised for each confirmed touch of an end.</summary>
    public event Action OnLastCheckpointReached = Nothing;

    protected override void Awake()
    {
        ball = GetComponent<Ball>()!;
        ballEntity = GetComponent<GameEntity>()!;
        gravity = GetComponent<Gravity>()!;
        ballEntity.OnEntityKilled += Forget;
        ballEntity.OnEntityRevived += RestoreGravity;
    }

    protected override void OnDestroy()
    {
        ballEntity.OnEntityKilled -= Forget;
        ballEntity.OnEntityRevived -= RestoreGravity;
    }

    private void RestoreGravity() => gravity.Restore(validGravity);

    private void Forget(Vector3 force)
    {
        Array.Clear(groundTouch);
        checkpointPosition.Clear();
    }

    /// <summary>Called in every step while the ball is in the checkpoint's volume.</summary>
    public void RegisterCheckpoint(Checkpoint checkpoint, Vector3 position)
    {
        if (ballEntity.Alive) checkpointPosition.Enqueue(new Registration(checkpoint, position, Clock.Time));
    }

    protected override void PhysicsStep()
    {
        groundTouch[++groundIndex % groundTouch.Length] = ball.Grounded;

        // Half a step of slack: sums of steps are never exactly a quarter of a second.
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

        LastValidPosition = registration.Position;
        validGravity = gravity.Direction;
        if (EndCheckpoints.Contains(registration.Checkpoint)) OnLastCheckpointReached();
    }

    private static void Nothing() { }
}
