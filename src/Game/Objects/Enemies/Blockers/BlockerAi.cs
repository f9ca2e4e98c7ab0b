using Rollendra.Engine.Physics;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>Hops about inside a fence, to the beat and by the level's dice, and is in everybody's way.</summary>
public sealed class BlockerAi : Component
{
    private const int Directions = 4, Distances = 4;

    /// <summary>Without a fence it keeps to the floor on which it stands.</summary>
    public Boundary? Boundaries;
    public float MoveTime = 1;
    public float WaitTime = 1;

    private static readonly DistDir[] allPossibleCombinastion =
        [.. Enumerable.Range(0, Directions * Distances).Select(i => new DistDir(i / Distances, i % Distances))];

    private readonly DistDir[] order = new DistDir[allPossibleCombinastion.Length];
    private SeededRandom rng = null!;
    private Vector3 from;
    private int steps;

    /// <param name="Direction">Quarter turns from +x.</param>
    /// <param name="Distance">One less than the units that it goes.</param>
    private readonly record struct DistDir(int Direction, int Distance)
    {
        public Vector3 Offset => (Quaternion.AngleAxis(Direction * 90, Vector3.Up) * Vector3.Right).Snap(1) * (Distance + 1);
    }

    /// <summary>The move under way; none while it waits.</summary>
    public Vector3? Move { get; private set; }

    /// <summary>How much of the wait or the move is over, from 0 to 1.</summary>
    public float Progress => MathF.Min(1, steps / MathF.Max(1, MathF.Round((Move == null ? WaitTime : MoveTime) / Clock.StepLength)));

    public event Action? OnLanded;

    protected override void Start() => rng = GameManager.Instance?.Rng ?? new SeededRandom(0);

    protected override void PhysicsStep()
    {
        steps++;
        if (Move is { } way) Transform.Position = from + way * Ease.InOutCubic.Evaluate(Progress);
        if (Progress < 1) return;

        steps = 0;
        if (Move != null)
        {
            Move = null;
            OnLanded?.Invoke();
            return;
        }

        from = Transform.Position;
        Move = Choose();

        // Walled in, it stays for good.
        Enabled = Move != null;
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
        if (Boundaries != null) return !Utils.IntersectsCollider(Boundaries!.Collider, from, from + move.Offset);

        var unit = move.Offset.Normalized;
        var lift = Vector3.Up * 0.25f;
        for (var i = 1; i <= move.Distance + 1; i++)
            if (!Casts.Ray(from + unit * i + lift, Vector3.Down, out _, 0.5f, StayOnGround.Ground)) return false;
        return !Casts.Line(from + lift, from + lift + move.Offset + unit * 0.45f, out _, StayOnGround.Ground);
    }
}
