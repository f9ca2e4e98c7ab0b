using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Which way is down for one ball. Gravity zones change it; the strength of the pull stays.</summary>
public sealed class Gravity : Component
{
    private readonly HashSet<GravityZone> zones = [];
    private float strength;

    /// <summary>The direction in which the ball falls. It has the length 1, but is zero where opposite zones meet.</summary>
    public Vector3 Direction { get; private set; } = Vector3.Down;

    public void Add(GravityZone zone)
    {
        if (zones.Add(zone)) Recompute();
    }

    public void Remove(GravityZone zone)
    {
        if (zones.Remove(zone)) Recompute();
    }

    /// <summary>Sets the direction for a ball that was moved to another place. The gravity zones there add themselves again.</summary>
    public void Restore(Vector3 direction)
    {
        zones.Clear();
        SetDirection(direction);
    }

    private void Recompute()
    {
        // Outside all zones the last direction stays: a ball thrown out of one goes on falling the same way.
        if (zones.Count == 0) return;

        // Several zones that pull the same way count as one.
        var directions = zones.Select(zone => zone.Direction.Normalized).Distinct();
        SetDirection(directions.Aggregate(Vector3.Zero, (sum, direction) => sum + direction).Normalized);
    }

    private void SetDirection(Vector3 direction)
    {
        Direction = direction;
        if (GetComponent<ConstantForce>() is not { } constantForce) return;

        // Between opposite zones the force is zero, so its last strength is kept for later.
        if (constantForce.Force != Vector3.Zero) strength = constantForce.Force.Length;
        constantForce.Force = Direction * strength;
    }
}
