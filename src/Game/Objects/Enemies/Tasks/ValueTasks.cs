using Rollendra.Engine.Graphs;

namespace Rollendra.Game.Objects;

/// <summary>Stores how long an enemy takes to appear: longer if it comes out of the ground.</summary>
public sealed class AnimationDelay : ActionTask
{
    private const float Seconds = 1, SecondsFromUnderground = 1.5f;

    public Parameter<bool> TravelUnderground = false;
    public required Parameter<float> Delay;

    protected override void OnExecute()
    {
        Delay.Value = TravelUnderground.Value ? SecondsFromUnderground : Seconds;
        EndAction();
    }
}

public sealed class Divide : ActionTask
{
    public required Parameter<float> first;
    public required Parameter<float> second;
    public required Parameter<float> result;

    protected override void OnExecute()
    {
        result.Value = first.Value / second.Value;
        EndAction();
    }
}

/// <summary>Stores the direction in which the agent looks.</summary>
public sealed class GetForwardVector : ActionTask
{
    public required Parameter<Vector3> SaveVector;
    public Parameter<bool> flat = false;

    protected override void OnExecute()
    {
        SaveVector.Value = flat.Value ? Transform.Forward.SetY(0).Normalized : Transform.Forward;
        EndAction();
    }
}

/// <summary>Calculates the point at a distance from another point, in a given direction.</summary>
public sealed class GetPointInDirection : ActionTask
{
    public required Parameter<Vector3> From;
    public required Parameter<Vector3> Direction;
    public required Parameter<float> Distance;
    public required Parameter<Vector3> ResultPoint;

    protected override void OnExecute()
    {
        ResultPoint.Value = From.Value + Direction.Value.Normalized * Distance.Value;
        EndAction();
    }
}

/// <summary>Stores the agent's position.</summary>
public sealed class GetPosition : ActionTask
{
    public required Variable<Vector3> SavePosition;

    protected override void OnExecute()
    {
        SavePosition.Value = Transform.Position;
        EndAction();
    }
}

public enum CompareMethod { EqualTo, GreaterThan, LessThan, GreaterOrEqualTo, LessOrEqualTo }

/// <summary>Compares the agent's distance from a position with a given distance.</summary>
public sealed class CheckDistanceToLocation : ConditionTask
{
    public required Parameter<Vector3> checkTarget;
    public CompareMethod checkType = CompareMethod.LessThan;
    public Parameter<float> distance = 10;

    /// <summary>The tolerance of <see cref="CompareMethod.EqualTo"/>.</summary>
    public float floatingPoint = 0.05f;

    public override bool Check()
    {
        var actual = Transform.Position.Distance(checkTarget.Value);
        var expected = distance.Value;
        var tolerance = floatingPoint;
        return checkType switch
        {
            CompareMethod.EqualTo => MathF.Abs(actual - expected) <= tolerance,
            CompareMethod.GreaterThan => actual > expected,
            CompareMethod.LessThan => actual < expected,
            CompareMethod.GreaterOrEqualTo => actual >= expected,
            _ => actual <= expected,
        };
    }
}
