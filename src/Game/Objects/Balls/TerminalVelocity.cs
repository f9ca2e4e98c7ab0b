using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Kills a ball that falls too fast with no ground in sight.</summary>
public sealed class TerminalVelocity : Component
{
    public float MaximumVelocity = 40;
    public float RayDeviationAngle = 5;
    public float MaximumGroundDeviationAngle = 85;

    /// <summary>How far ahead to look for ground: the distance covered at the maximum speed in this many seconds.</summary>
    public float RayLengthMult = 3;

    private Rigidbody rb = null!;
    private GameEntity entity = null!;
    private Gravity gravity = null!;

    protected override void Awake()
    {
        rb = GetComponent<Rigidbody>()!;
        entity = GetComponent<GameEntity>()!;
        gravity = GetComponent<Gravity>()!;
    }

    protected override void PhysicsStep()
    {
        if (!entity.Alive || FallSpeed() < MaximumVelocity) return;

        var ahead = rb.Velocity.Normalized * (MathF.Abs(MaximumVelocity) * RayLengthMult);
        if (CanReachGround(ahead) || Tilted(ahead, Vector3.Forward) || Tilted(ahead, Vector3.Right)) return;
        entity.Kill();
    }

    private float FallSpeed()
    {
        var along = Vector3.Scale(gravity.Direction, rb.Velocity);
        return along.Length * (Vector3.Dot(gravity.Direction, rb.Velocity) >= 0 ? 1 : -1);
    }

    private bool Tilted(Vector3 ahead, Vector3 axis) =>
        CanReachGround(Quaternion.AngleAxis(RayDeviationAngle, axis) * ahead)
        || CanReachGround(Quaternion.AngleAxis(-RayDeviationAngle, axis) * ahead);

    /// <summary>Whether a line from the ball hits a surface and doesn't just graze it.</summary>
    public bool CanReachGround(Vector3 line)
    {
        if (!Casts.Line(rb.Position, rb.Position + line, out var hit)) return false;
        return hit.Normal.Angle(-line) < MaximumGroundDeviationAngle - rb.Velocity.Angle(line);
    }
}
