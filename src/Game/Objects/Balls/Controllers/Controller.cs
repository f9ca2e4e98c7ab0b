using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Decides where a ball wants to go.</summary>
public abstract class Controller : Component
{
    private const float DropDepth = 4;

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
    public List<(Vector3 Start, Vector3 End)> GetEdgeRays(Vector3 velo, float ballRadius)
    {
        var ahead = velo.Normalized * (2 * ballRadius + velo.Length * 0.5f);
        var side = Vector3.Cross(ahead, Vector3.Up).Normalized;
        var middle = Transform.Position + ahead;
        var down = Vector3.Down * DropDepth;
        return [.. new[] { middle, middle + side * ballRadius, middle - side * ballRadius }.Select(start => (start, start + down))];
    }

    /// <summary>Whether the ball rolls towards a drop. Behind a wall there may be one; that doesn't count.</summary>
    public bool IsGoingOfTheEdge()
    {
        var rays = GetEdgeRays(rb.Velocity, ball.Radius);
        return !rays.TrueForAll(ray => Casts.Line(ray.Start, ray.End, out _))
            && !rays.Exists(ray => Casts.Line(Transform.Position, ray.Start, out _));
    }
}
