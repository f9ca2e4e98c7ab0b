using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Turns the agent to face the position at which its attack will meet a moving target.</summary>
public sealed class PredictDirection : ActionTask
{
    /// <summary>If false, the agent doesn't turn at all.</summary>
    public Parameter<bool> Predict = true;
    public required Parameter<Rigidbody?> Target;

    /// <summary>Time until the attack starts, in seconds.</summary>
    public Parameter<float> Delay = 0;
    public required Parameter<float> AttackSpeed;

    protected override void OnExecute()
    {
        if (Predict.Value && Target.Value is { IsAlive: true } body)
        {
            var meetingPoint = body.Position + body.Velocity * Delay.Value;
            if (AttackSpeed.Value != 0) meetingPoint += body.Velocity * (Transform.Position.Distance(meetingPoint) / AttackSpeed.Value);
            if (float.IsFinite(meetingPoint.LengthSquared)) Transform.LookAt(meetingPoint);
        }

        EndAction();
    }
}

/// <summary>Keeps the agent facing an object, or a position if there is no object, for a given time.</summary>
public sealed class Track : ActionTask
{
    public Parameter<SceneObject?> Enemy = new();
    public Parameter<Vector3> Target = Vector3.Zero;
    public required Parameter<float> Duration;

    protected override void OnUpdate()
    {
        if (ElapsedTime >= Duration.Value) EndAction();
        else Transform.LookAt(Enemy.Value is { IsAlive: true } enemy ? enemy.Transform.Position : Target.Value);
    }
}

/// <summary>Turns the agent smoothly towards a position.</summary>
public sealed class RotateTowardsPosition : ActionTask
{
    public required Parameter<Vector3> target;
    public Parameter<float> speed = 2;

    /// <summary>Tolerance in degrees: the task ends when the agent faces the target, unless it is continuous.</summary>
    public Parameter<float> angleDifference = 5;
    public Parameter<bool> flat = false;
    public Parameter<Vector3> upVector = Vector3.Up;
    public Parameter<bool> continuous = false;

    protected override void OnUpdate()
    {
        var heading = target.Value - Transform.Position;
        if (flat.Value) heading = heading.SetY(0).Normalized;
        if (heading != Vector3.Zero)
        {
            var wantedRotation = Quaternion.LookRotation(heading, upVector.Value);
            Transform.Rotation = Quaternion.Slerp(Transform.Rotation, wantedRotation, Clock.Delta * speed.Value);
        }

        if (!continuous.Value && heading.Angle(Transform.Forward) <= angleDifference.Value) EndAction();
    }
}
