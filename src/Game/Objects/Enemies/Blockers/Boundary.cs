using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A fence that keeps enemies in and lets balls pass.</summary>
public sealed class Boundary : Component
{
    public Collider? Collider;
}
