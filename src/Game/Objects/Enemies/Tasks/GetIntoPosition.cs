using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Turns the agent towards an object or a position, and drives it forward wherever there is ground and no wall.</summary>
public sealed class GetIntoPosition : ActionTask
{
    private const float Impatience = 0.6f;
    private const float BumperHeight = 0.5f;

    public Parameter<SceneObject?> Enemy = new();
    public Parameter<Vector3> Target = Vector3.Zero;
    public Parameter<uint> Mask = Layers.Raycast;
    public Parameter<float> MaxSlope = 1;
    public required Parameter<float> MoveSpeed;

    /// <summary>In degrees a second.</summary>
    public required Parameter<float> RotateSpeed;

    /// <summary>The task ends when the target is within this angle ahead, in degrees. Below 0, it lasts as long as the state.</summary>
    public required Parameter<float> AngleDifference;

    /// <summary>Turns ever faster and with an ever larger tolerance, so that the agent can't circle its target for ever.</summary>
    public Parameter<bool> Accelerate = false;

    private float rotateSpeed;
    private float angleDifference;

    protected override void OnExecute()
    {
        rotateSpeed = RotateSpeed.Value;
        angleDifference = AngleDifference.Value;
    }

    /// <summary>Turns the agent a little towards its target, and drives it on if the way is free.</summary>
    protected override void OnUpdate()
    {
        var here = Transform.Position;
        var target = Enemy.Value is { IsAlive: true } enemy ? enemy.Transform.Position : Target.Value;
        var forward = Transform.Forward.SetY(0).Normalized;
        var wantedDirection = (target - here).SetY(0).Normalized;
        Turn(forward, wantedDirection);
        if (Accelerate.Value)
        {
            rotateSpeed *= 1 + Clock.Delta * Impatience;
            angleDifference *= 1 + Clock.Delta * Impatience;
        }

        var next = here + forward * (Clock.Delta * MoveSpeed.Value);
        if (CanGo(here, next)) Transform.Position = next;
        if (wantedDirection.Angle(Transform.Forward) <= angleDifference) EndAction();
    }

    /// <summary>Never turns past the target; otherwise the agent would tremble from side to side.</summary>
    private void Turn(Vector3 forward, Vector3 wantedDirection)
    {
        var degrees = Math.Clamp(rotateSpeed * Clock.Delta, 0, forward.Angle(wantedDirection));
        var isLeft = forward.Cross(wantedDirection).y < 0;
        Transform.Rotation = Quaternion.AngleAxis(isLeft ? -degrees : degrees, Vector3.Up) * Transform.Rotation;
    }

    private bool CanGo(Vector3 here, Vector3 next)
    {
        var hasGround = Casts.Line(next + Vector3.Up, next + Vector3.Down * (MaxSlope.Value + 1), out _, Mask.Value);
        if (!hasGround) return false;

        var bumper = Vector3.Up * BumperHeight;
        var hitsWall = Casts.Line(here + bumper, next + bumper, out _, Mask.Value);
        return !hitsWall;
    }
}
