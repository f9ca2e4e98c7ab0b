using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Keeps a point on a circle a little ahead of the agent. An agent that rolls towards that point patrols the circle.</summary>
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

/// <summary>Keeps steering a ball towards a place, and brakes it before a drop.</summary>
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

/// <summary>Keeps setting how fast a ball gains speed.</summary>
public sealed class SetGameEntitySpeed : ActionTask<GameEntity>
{
    public required Parameter<float> speed;

    protected override void OnUpdate() => Agent.Speed = speed.Value;
}
