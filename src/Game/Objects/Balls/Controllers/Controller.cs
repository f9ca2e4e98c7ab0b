using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Steers a ball. The derived classes do this for players, computer players and bowling balls.</summary>
public abstract class Controller : Component
{
    private const float DropDepth = 4;

    /// <summary>How many seconds ahead a ball looks for edges.</summary>
    private const float LookAheadTime = 0.5f;

    /// <summary>Sideways offsets of the rays that look for ground ahead of the ball, in multiples of its radius.</summary>
    private static readonly float[] sides = [0, 1, -1];

    protected Rigidbody rb = null!;

    public Ball ball { get; set; } = null!;

    public Vector3 Direction
    {
        get => Enabled ? ball.Direction : Vector3.Zero;
        set => ball.Direction = value;
    }

    protected override void Awake()
    {
        ball = GetComponent<Ball>()!;
        rb = GetComponent<Rigidbody>()!;
    }

    /// <summary>Returns vertical rays that look for ground ahead of the ball: one before its centre and one before each side.</summary>
    public List<(Vector3 Start, Vector3 End)> GetEdgeRays(Vector3 velo, float ballRadius) =>
        [.. sides.Select(side => GetEdgeRay(velo, ballRadius, side))];

    private (Vector3 Start, Vector3 End) GetEdgeRay(Vector3 velo, float ballRadius, float side)
    {
        var ahead = velo.Normalized * (2 * ballRadius + velo.Length * LookAheadTime);
        var sideways = Vector3.Cross(ahead, Vector3.Up).Normalized * (ballRadius * side);
        var start = Transform.Position + ahead + sideways;
        return (start, start + Vector3.Down * DropDepth);
    }

    public bool IsGoingOfTheEdge() => LeadsOffTheEdge(rb.Velocity);

    /// <summary>Whether a ball with this velocity would soon roll off an edge. Edges behind a wall don't count.</summary>
    protected bool LeadsOffTheEdge(Vector3 velocity) => IsDropAhead(velocity) && !IsWallAhead(velocity);

    /// <summary>Whether any of the rays ahead of the ball finds no ground.</summary>
    private bool IsDropAhead(Vector3 velocity)
    {
        foreach (var side in sides)
        {
            var (start, end) = GetEdgeRay(velocity, ball.Radius, side);
            var hasGround = Casts.Line(start, end, out _);
            if (!hasGround) return true;
        }

        return false;
    }

    /// <summary>Whether something stands between the ball and the start of any of the rays ahead of it.</summary>
    private bool IsWallAhead(Vector3 velocity)
    {
        foreach (var side in sides)
        {
            var (aboveEdge, _) = GetEdgeRay(velocity, ball.Radius, side);
            if (Casts.Line(Transform.Position, aboveEdge, out _)) return true;
        }

        return false;
    }
}
