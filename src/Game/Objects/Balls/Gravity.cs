using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>The gravity of one ball. Gravity zones change its direction, but not its strength.</summary>
public sealed class Gravity : Component
{
    private readonly HashSet<GravityZone> zones = [];
    private float strength;

    /// <summary>Direction in which the ball falls, normalized. Zero where gravity zones cancel each other out.</summary>
    public Vector3 Direction { get; private set; } = Vector3.Down;

    public void Add(GravityZone zone)
    {
        if (zones.Add(zone)) Recompute();
    }

    public void Remove(GravityZone zone)
    {
        if (zones.Remove(zone)) Recompute();
    }

    /// <summary>Sets the direction for a ball that was moved elsewhere. Gravity zones at its new position add themselves again.</summary>
    public void Restore(Vector3 direction)
    {
        zones.Clear();
        SetDirection(direction);
    }

    private void Recompute()
    {
        // Keep the last direction outside all zones: a ball that leaves a zone continues to fall in the same direction.
        if (zones.Count == 0) return;

        // Several zones that pull the same way count as one.
        var directions = zones.Select(zone => zone.Direction.Normalized).Distinct();
        SetDirection(directions.Aggregate(Vector3.Zero, (sum, direction) => sum + direction).Normalized);
    }

    private void SetDirection(Vector3 direction)
    {
        Direction = direction;
        if (GetComponent<ConstantForce>() is not { } constantForce) return;

        // Where gravity zones cancel each other out, the force is zero. Remember its strength for when the ball gets out of there.
        if (constantForce.Force != Vector3.Zero) strength = constantForce.Force.Length;
        constantForce.Force = Direction * strength;
    }
}
