using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Kills a ball that falls fast and has no ground below it.</summary>
public sealed class TerminalVelocity : Component
{
    public float MaximumVelocity = 40;
    public float RayDeviationAngle = 5;
    public float MaximumGroundDeviationAngle = 85;

    /// <summary>How far ahead to look for ground, in seconds at maximum speed.</summary>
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

    /// <summary>Kills the ball if it falls too fast, and would meet no ground even if it flew a little to one side.</summary>
    protected override void PhysicsStep()
    {
        if (!entity.Alive || FallSpeed() < MaximumVelocity) return;

        var ahead = rb.Velocity.Normalized * (MathF.Abs(MaximumVelocity) * RayLengthMult);
        var seesGround = CanReachGround(ahead)
            || CanReachGroundBeside(ahead, axis: Vector3.Forward)
            || CanReachGroundBeside(ahead, axis: Vector3.Right);
        if (!seesGround) entity.Kill();
    }

    /// <summary>Below 0 if the ball rises.</summary>
    private float FallSpeed()
    {
        var speed = Vector3.Scale(gravity.Direction, rb.Velocity).Length;
        var isFalling = Vector3.Dot(gravity.Direction, rb.Velocity) >= 0;
        return isFalling ? speed : -speed;
    }

    /// <summary>Whether the ball could reach ground if it flew a little to one side or the other.</summary>
    private bool CanReachGroundBeside(Vector3 line, Vector3 axis) =>
        CanReachGround(Quaternion.AngleAxis(RayDeviationAngle, axis) * line)
        || CanReachGround(Quaternion.AngleAxis(-RayDeviationAngle, axis) * line);

    /// <summary>Whether a line from the ball hits a surface and doesn't just graze it.</summary>
    public bool CanReachGround(Vector3 line)
    {
        if (!Casts.Line(rb.Position, rb.Position + line, out var hit)) return false;
        var angleOfImpact = hit.Normal.Angle(-line);
        var deviationFromCourse = rb.Velocity.Angle(line);
        return angleOfImpact < MaximumGroundDeviationAngle - deviationFromCourse;
    }
}
