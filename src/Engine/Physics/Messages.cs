/*
 * Turns each overlap or touch into two rounds of calls, one with either solid as the receiver. A
 * round first collects the receiver's listeners and then calls them, so handlers can add or remove
 * components without disturbing the loop. The list and the collision object are shared by all
 * rounds, so no send may start inside a handler: clearing the list would make the running foreach
 * throw.
 */
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>
/// Invokes the trigger and collision callbacks of the components on a collider's object and on its rigidbody's object. Handlers may disable
/// or destroy anything, so both colliders are checked again before each call.
/// </summary>
internal static class Messages
{
    private static readonly Collision collision = new();
    private static readonly List<Component> listeners = [];

    public static bool CanStillTouch(Solid first, Solid second) => !first.Removed && !second.Removed && first.Touchable && second.Touchable;

    public static void SendTrigger(Solid first, Solid second, ContactPhase phase)
    {
        SendTriggerTo(first, second, phase);
        SendTriggerTo(second, first, phase);
    }

    private static void SendTriggerTo(Solid receiver, Solid other, ContactPhase phase)
    {
        if (!CanStillTouch(receiver, other)) return;
        CollectListeners(receiver, Callbacks.Trigger);
        // An earlier handler may have disabled this listener after it was collected, so Running is
        // tested a second time.
        foreach (var listener in listeners)
            if (listener.Running && CanStillTouch(receiver, other)) listener.CallTrigger(other.Owner, phase);
    }

    public static void SendCollision(Touch touch, ContactPhase phase)
    {
        SendCollisionTo(touch, toFirst: true, phase);
        SendCollisionTo(touch, toFirst: false, phase);
    }

    private static void SendCollisionTo(Touch touch, bool toFirst, ContactPhase phase)
    {
        var (receiver, other) = toFirst ? (touch.First, touch.Second) : (touch.Second, touch.First);
        if (!CanStillTouch(receiver, other)) return;
        CollectListeners(receiver, Callbacks.Collision);
        if (listeners.Count == 0) return;

        // Filled once per receiver, because the direction of normals and velocity depends on it.
        collision.Fill(touch, toFirst, other.Owner, phase);
        foreach (var listener in listeners)
            if (listener.Running && CanStillTouch(receiver, other)) listener.CallCollision(collision, phase);
    }

    private static void CollectListeners(Solid receiver, Callbacks kind)
    {
        listeners.Clear();
        var colliderObject = receiver.Owner.SceneObject;
        CollectListeners(colliderObject, kind);
        // With the collider and rigidbody on one object, a second pass would call each listener
        // twice.
        if (receiver.Rigidbody is { } body && !ReferenceEquals(body.SceneObject, colliderObject)) CollectListeners(body.SceneObject, kind);
    }

    private static void CollectListeners(SceneObject item, Callbacks kind)
    {
        var components = item.Components;
        for (var i = 0; i < components.Count; i++)
            if (components[i].Running && (CallbackTable.Of(components[i]) & kind) != 0) listeners.Add(components[i]);
    }
}
