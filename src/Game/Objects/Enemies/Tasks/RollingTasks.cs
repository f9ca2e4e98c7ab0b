using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Keeps updating a point on a circle slightly ahead of the agent. By rolling towards it, the agent follows the circle.</summary>
public sealed class GetCircleLocation : ActionTask
{
    private const float RadiansAhead = 0.5f;

    public required Parameter<Vector3> center;
    public required Parameter<float> patrolRadius;
    public Parameter<bool> directionClockwise = false;
    public required Parameter<Vector3> location;

    protected override void OnUpdate()
    {
        var onCircle = (Transform.Position - center.Value).SetY(0).Normalized * patrolRadius.Value;
        var angle = MathF.Atan2(onCircle.z, onCircle.x) + (directionClockwise.Value ? -RadiansAhead : RadiansAhead);
        location.Value = center.Value + new Vector3(MathF.Cos(angle), 0, MathF.Sin(angle)) * patrolRadius.Value;
    }
}

/// <summary>Keeps steering a ball towards a position, and brakes it before edges.</summary>
public sealed class SetControllerDirection : ActionTask<Controller>
{
    public required Parameter<Vector3> target;

    protected override void OnUpdate()
    {
        var wantedDirection = Agent.IsGoingOfTheEdge()
            ? -Agent.GetComponent<Rigidbody>()!.Velocity
            : (target.Value - Transform.Position).SetY(0);
        Agent.Direction = wantedDirection.IsFinite ? wantedDirection.Normalized : Vector3.Zero;
    }
}

/// <summary>Keeps setting a ball's <see cref="GameEntity.Speed"/>, which is its acceleration.</summary>
public sealed class SetGameEntitySpeed : ActionTask<GameEntity>
{
    public required Parameter<float> speed;

    protected override void OnUpdate() => Agent.Speed = speed.Value;
}
