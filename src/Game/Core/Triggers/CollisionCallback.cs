using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>Lets others listen to its object's collisions.</summary>
public sealed class CollisionCallback : Component
{
    public delegate void CollisionHandler(Collision collision);

    public event CollisionHandler? OnEnter;
    public event CollisionHandler? OnStay;
    public event CollisionHandler? OnExit;

    protected override void OnCollisionEnter(Collision collision) => OnEnter?.Invoke(collision);
    protected override void OnCollisionStay(Collision collision) => OnStay?.Invoke(collision);
    protected override void OnCollisionExit(Collision collision) => OnExit?.Invoke(collision);
}
