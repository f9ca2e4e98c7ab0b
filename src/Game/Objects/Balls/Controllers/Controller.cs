using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Decides where a ball wants to go.</summary>
public abstract class Controller : Component
{
    private const float DropDepth = 4;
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

    /// <summary>Lines straight down from where the ball will soon be: in the middle and at both sides of its way.</summary>
    public List<(Vector3 Start, Vector3 End)> GetEdgeRays(Vector3 velo, float ballRadius) =>
        [.. sides.Select(side => EdgeRay(velo, ballRadius, side))];

    private (Vector3 Start, Vector3 End) EdgeRay(Vector3 velo, float ballRadius, float side)
    {
        var ahead = velo.Normalized * (2 * ballRadius + velo.Length * 0.5f);
        var start = Transform.Position + ahead + Vector3.Cross(ahead, Vector3.Up).Normalized * (ballRadius * side);
        return (start, start + Vector3.Down * DropDepth);
    }

    /// <summary>Whether the ball rolls towards a drop.</summary>
    public bool IsGoingOfTheEdge() => LeadsOffTheEdge(rb.Velocity);

    /// <summary>Whether a ball with this velocity would soon roll over a drop. A drop behind a wall doesn't count.</summary>
    protected bool LeadsOffTheEdge(Vector3 velocity)
    {
        var seesDrop = false;
        foreach (var side in sides)
        {
            var (start, end) = EdgeRay(velocity, ball.Radius, side);
            seesDrop = seesDrop || !Casts.Line(start, end, out _);
        }

        if (!seesDrop) return false;
        foreach (var side in sides)
            if (Casts.Line(Transform.Position, EdgeRay(velocity, ball.Radius, side).Start, out _)) return false;
        return true;
    }
}
