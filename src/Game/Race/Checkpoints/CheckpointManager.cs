using Rollendra.Engine.Physics;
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

    /// <summary>How far from the offered place a ball still counts as being there.</summary>
    private const float Near = 0.1f;

    /// <summary>A ball survives such a fall.</summary>
    private const float Drop = 1.5f;

    private readonly Queue<Registration> checkpointPosition = new(1000);
    private readonly bool[] groundTouch = new bool[(int)MathF.Ceiling(groundCheckTime / Clock.StepLength)];
    private int groundIndex;
    private Ball ball = null!;
    private GameEntity ballEntity = null!;
    private Gravity gravity = null!;

    /// <summary>The checkpoint that the ball is in, and the way down where it was last wholly inside.</summary>
    private (Checkpoint? Checkpoint, double Time, Vector3 Down) stay;

    /// <summary>A touch, with all that a return to it needs: what befalls the ball until it counts is no part of it.</summary>
    /// <param name="Place">None where a ball would only fall.</param>
    private readonly record struct Registration(Checkpoint Checkpoint, ReturnPoint? Place, double Time);

    /// <summary>Reaching one of these ends the race for the ball, also one that was hidden or is made only during the race.</summary>
    public static List<Checkpoint> EndCheckpoints =>
        SceneManager.FindAllByTag(Tags.EndCheckpoint, includeInactive: true).ConvertAll(end => end.GetComponent<Checkpoint>()!);

    /// <summary>Where the ball comes back.</summary>
    public ReturnPoint LastValid { get; set; } = new(Vector3.Zero, Vector3.Down);

    public Vector3 LastValidPosition
    {
        get => LastValid.Position;
        set => LastValid = LastValid with { Position = value };
    }

    /// <summary>Raised for each confirmed touch of an end.</summary>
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

        // Halfway out the ball is offered a place inside, and the zone that pulls it by now may not reach there.
        var isThere = Vector3.Distance(position, Transform.Position) < Near;
        var isNew = checkpoint != stay.Checkpoint || Clock.Time > stay.Time + 2 * Clock.StepLength;
        stay = (checkpoint, Clock.Time, isThere || isNew ? gravity.Direction : stay.Down);
        var place = new ReturnPoint(position, stay.Down);
        checkpointPosition.Enqueue(new Registration(checkpoint, IsSafe(place) ? place : null, Clock.Time));
    }

    /// <summary>
    /// A volume may be wider than its floor. Past the edge the rim still holds a ball for a moment, but who came back there would fall
    /// again and again: there has to be ground also where it would roll to.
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

        LastValid = registration.Place ?? LastValid;
        if (registration.Checkpoint.Tag == Tags.EndCheckpoint) OnLastCheckpointReached();
    }

    private static void Nothing() { }
}
