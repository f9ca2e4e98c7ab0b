/*
 * Forwards the engine's trigger messages to events without filtering or counting; unlike with
 * Trigger<T>, subscribers also receive other triggers and have to track for themselves which
 * colliders are inside.
 */
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>Raises events for the trigger contacts of its object.</summary>
public sealed class TriggerCallback : Component
{
    public delegate void TriggerHandler(Collider collider);

    public event TriggerHandler? OnEnter;
    public event TriggerHandler? OnStay;
    public event TriggerHandler? OnExit;

    protected override void OnTriggerEnter(Collider other) => OnEnter?.Invoke(other);
    protected override void OnTriggerStay(Collider other) => OnStay?.Invoke(other);
    protected override void OnTriggerExit(Collider other) => OnExit?.Invoke(other);
}
