using Rollendra.Engine.Physics;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>Hops around inside a fence at fixed intervals and gets in the way. Its moves depend on the level's random seed.</summary>
public sealed class BlockerAi : Component
{
    private const int Directions = 4, Distances = 4;
    private const float HalfWidth = 0.45f;

    /// <summary>The height above the floor at which the blocker looks for walls and edges.</summary>
    private const float EyeHeight = 0.25f;

    /// <summary>The fence. If null, the blocker moves anywhere on the floor.</summary>
    public Boundary? Boundaries;
    public float MoveTime = 1;
    public float WaitTime = 1;

    private static readonly DistDir[] allPossibleCombinastion =
        [.. Enumerable.Range(0, Directions * Distances).Select(i => new DistDir(i / Distances, i % Distances))];

    private readonly DistDir[] order = new DistDir[allPossibleCombinastion.Length];
    private SeededRandom rng = null!;
    private MovingGround ground;

    /// <summary>Where the last or current move started, in the space of <see cref="ground"/>.</summary>
    private Vector3 start;

    /// <summary>Offset of the current move in the same space. Null while the blocker waits.</summary>
    private Vector3? currentMove;

    /// <summary>The physics steps since the current move or wait began.</summary>
    private int steps;

    /// <param name="Direction">In quarter turns from the x axis.</param>
    /// <param name="Distance">The length of the move in units, minus one.</param>
    private readonly record struct DistDir(int Direction, int Distance)
    {
        public int Length => Distance + 1;

        /// <summary>Snapped to whole units, because the rotation isn't exact.</summary>
        public Vector3 Offset => (Quaternion.AngleAxis(Direction * 90, Vector3.Up) * Vector3.Right).Snap(1) * Length;
    }

    /// <summary>The current move; null while the blocker waits.</summary>
    public Vector3? Move => currentMove is { } move ? ground.OffsetToWorld(move) : null;

    /// <summary>Where the current move ends.</summary>
    public Vector3 Target => ground.ToWorld(start + (currentMove ?? Vector3.Zero));

    /// <summary>Progress of the current wait or move, from 0 to 1.</summary>
    public float Progress
    {
        get
        {
            var duration = currentMove == null ? WaitTime : MoveTime;
            var totalSteps = MathF.Max(1, MathF.Round(duration / Clock.StepLength));
            return MathF.Min(1, steps / totalSteps);
        }
    }

    public event Action? OnLanded;

    protected override void Start()
    {
        rng = GameManager.Instance?.Rng ?? new SeededRandom(0);
        ground = MovingGround.Of(Transform);
    }

    /// <summary>Alternates between moving and waiting.</summary>
    protected override void PhysicsStep()
    {
        steps++;
        if (currentMove is { } move) Transform.Position = ground.ToWorld(start + move * Ease.InOutCubic.Evaluate(Progress));
        if (Progress < 1) return;

        steps = 0;
        if (currentMove == null)
        {
            BeginMove();
            return;
        }

        currentMove = null;
        OnLanded?.Invoke();
    }

    private void BeginMove()
    {
        start = ground.FromWorld(Transform.Position);
        currentMove = ChooseFreeMove();

        // If every way is blocked, the blocker never moves again.
        Enabled = currentMove != null;
    }

    private Vector3? ChooseFreeMove()
    {
        allPossibleCombinastion.CopyTo(order, 0);
        order.ShuffleInPlace(rng);
        foreach (var candidate in order)
            if (IsFree(candidate)) return candidate.Offset;
        return null;
    }

    /// <summary>Whether the move stays inside the fence. Without a fence, whether there is floor all the way and no wall.</summary>
    private bool IsFree(DistDir move)
    {
        // Convert the move, in case the ground has moved.
        var here = ground.ToWorld(start);
        var offset = ground.OffsetToWorld(move.Offset);
        if (Boundaries != null) return !Utils.IntersectsCollider(Boundaries!.Collider, here, here + offset);

        var direction = offset.Normalized;
        var lift = Vector3.Up * EyeHeight;
        for (var i = 1; i <= move.Length; i++)
        {
            var hasFloor = Casts.Ray(here + direction * i + lift, Vector3.Down, out _, 2 * EyeHeight, StayOnGround.Ground);
            if (!hasFloor) return false;
        }

        var hitsWall = Casts.Line(here + lift, here + lift + offset + direction * HalfWidth, out _, StayOnGround.Ground);
        return !hitsWall;
    }
}
