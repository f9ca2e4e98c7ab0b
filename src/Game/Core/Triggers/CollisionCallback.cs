/*
 * Forwards the engine's collision messages unchanged to events, so that other objects can react
 * without a component class of their own.
 */
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>Raises events for the collisions of its object.</summary>
public sealed class CollisionCallback : Component
{
    public delegate void CollisionHandler(Collision collision);

    public event CollisionHandler? OnEnter;
    public event CollisionHandler? OnStay;
    public event CollisionHandler? OnExit;

    /// <summary>
    /// Does nothing without subscribers. An exception in one handler skips those after it.
    /// </summary>
    protected override void OnCollisionEnter(Collision collision) => OnEnter?.Invoke(collision);
    protected override void OnCollisionStay(Collision collision) => OnStay?.Invoke(collision);
    protected override void OnCollisionExit(Collision collision) => OnExit?.Invoke(collision);
}
