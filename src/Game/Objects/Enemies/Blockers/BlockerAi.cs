using Rollendra.Engine.Physics;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>Hops about inside a fence at fixed intervals, in everybody's way. Its moves come from the level's random seed.</summary>
public sealed class BlockerAi : Component
{
    private const int Directions = 4, Distances = 4;

    /// <summary>The fence. If null, the blocker keeps to the floor on which it stands.</summary>
    public Boundary? Boundaries;
    public float MoveTime = 1;
    public float WaitTime = 1;

    private static readonly DistDir[] allPossibleCombinastion =
        [.. Enumerable.Range(0, Directions * Distances).Select(i => new DistDir(i / Distances, i % Distances))];

    private readonly DistDir[] order = new DistDir[allPossibleCombinastion.Length];
    private SeededRandom rng = null!;
    private MovingGround ground;
    private Vector3 from;
    private Vector3? way;
    private int steps;

    /// <param name="Direction">In quarter turns from the x axis.</param>
    /// <param name="Distance">The length of the move in units, minus one.</param>
    private readonly record struct DistDir(int Direction, int Distance)
    {
        public Vector3 Offset => (Quaternion.AngleAxis(Direction * 90, Vector3.Up) * Vector3.Right).Snap(1) * (Distance + 1);
    }

    /// <summary>The current move; null while the blocker waits.</summary>
    public Vector3? Move => way is { } offset ? ground.CarryWay(offset) : null;

    /// <summary>Where the current move ends.</summary>
    public Vector3 Target => ground.Carry(from + (way ?? Vector3.Zero));

    /// <summary>How much of the wait or the move is over, from 0 to 1.</summary>
    public float Progress => MathF.Min(1, steps / MathF.Max(1, MathF.Round((way == null ? WaitTime : MoveTime) / Clock.StepLength)));

    public event Action? OnLanded;

    protected override void Start()
    {
        rng = GameManager.Instance?.Rng ?? new SeededRandom(0);
        ground = MovingGround.Of(Transform);
    }

    protected override void PhysicsStep()
    {
        steps++;
        if (way is { } offset) Transform.Position = ground.Carry(from + offset * Ease.InOutCubic.Evaluate(Progress));
        if (Progress < 1) return;

        steps = 0;
        if (way != null)
        {
            way = null;
            OnLanded?.Invoke();
            return;
        }

        from = ground.Trace(Transform.Position);
        way = Choose();

        // If every way is blocked, the blocker never moves again.
        Enabled = way != null;
    }

    private Vector3? Choose()
    {
        allPossibleCombinastion.CopyTo(order, 0);
        order.ShuffleInPlace(rng);
        foreach (var candidate in order)
            if (IsFree(candidate)) return candidate.Offset;
        return null;
    }

    private bool IsFree(DistDir move)
    {
        var (start, offset) = (ground.Carry(from), ground.CarryWay(move.Offset));
        if (Boundaries != null) return !Utils.IntersectsCollider(Boundaries!.Collider, start, start + offset);

        var unit = offset.Normalized;
        var lift = Vector3.Up * 0.25f;
        for (var i = 1; i <= move.Distance + 1; i++)
            if (!Casts.Ray(start + unit * i + lift, Vector3.Down, out _, 0.5f, StayOnGround.Ground)) return false;
        return !Casts.Line(start + lift, start + lift + offset + unit * 0.45f, out _, StayOnGround.Ground);
    }
}
