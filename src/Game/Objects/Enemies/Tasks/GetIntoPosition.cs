using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Turns the agent towards an object or a position, and drives it forward wherever there is ground and no wall.</summary>
public sealed class GetIntoPosition : ActionTask
{
    /// <summary>Growth per second of turning speed and tolerance if <see cref="Accelerate"/> is set.</summary>
    private const float Impatience = 0.6f;
    private const float WallHeight = 0.5f;

    public Parameter<SceneObject?> Enemy = new();
    public Parameter<Vector3> Target = Vector3.Zero;
    public Parameter<uint> Mask = Layers.Raycast;

    /// <summary>How far the ground ahead may lie below the agent, in addition to a tolerance of 1 unit.</summary>
    public Parameter<float> MaxSlope = 1;
    public required Parameter<float> MoveSpeed;

    /// <summary>In degrees per second.</summary>
    public required Parameter<float> RotateSpeed;

    /// <summary>Tolerance in degrees: the task ends when the agent faces its target. If negative, it never ends by itself.</summary>
    public required Parameter<float> AngleDifference;

    /// <summary>Increases turning speed and tolerance over time, so that the agent can't circle its target for ever.</summary>
    public Parameter<bool> Accelerate = false;

    /// <summary>Current values of <see cref="RotateSpeed"/> and <see cref="AngleDifference"/>.</summary>
    private float rotateSpeed;
    private float angleDifference;

    protected override void OnExecute()
    {
        rotateSpeed = RotateSpeed.Value;
        angleDifference = AngleDifference.Value;
    }

    /// <summary>Turns the agent towards its target, and moves it forward if nothing is in the way.</summary>
    protected override void OnUpdate()
    {
        var here = Transform.Position;
        var target = Enemy.Value is { IsAlive: true } enemy ? enemy.Transform.Position : Target.Value;
        var forward = Transform.Forward.SetY(0).Normalized;
        var wantedDirection = (target - here).SetY(0).Normalized;
        Turn(forward, wantedDirection);

        // Turn faster and accept a larger angle over time, or the agent might circle its target for ever.
        if (Accelerate.Value)
        {
            rotateSpeed *= 1 + Clock.Delta * Impatience;
            angleDifference *= 1 + Clock.Delta * Impatience;
        }

        var next = here + forward * (Clock.Delta * MoveSpeed.Value);
        if (CanGo(here, next)) Transform.Position = next;
        var isFacingTarget = wantedDirection.Angle(Transform.Forward) <= angleDifference;
        if (isFacingTarget) EndAction();
    }

    /// <summary>Turns towards the target, but not past it. Otherwise the agent would tremble from side to side.</summary>
    private void Turn(Vector3 forward, Vector3 wantedDirection)
    {
        var degrees = Math.Clamp(rotateSpeed * Clock.Delta, 0, forward.Angle(wantedDirection));
        var isLeft = forward.Cross(wantedDirection).y < 0;
        Transform.Rotation = Quaternion.AngleAxis(isLeft ? -degrees : degrees, Vector3.Up) * Transform.Rotation;
    }

    private bool CanGo(Vector3 here, Vector3 next)
    {
        var maxDrop = MaxSlope.Value + 1;
        var hasGround = Casts.Line(next + Vector3.Up, next + Vector3.Down * maxDrop, out _, Mask.Value);
        if (!hasGround) return false;

        var lift = Vector3.Up * WallHeight;
        var hitsWall = Casts.Line(here + lift, next + lift, out _, Mask.Value);
        return !hitsWall;
    }
}
