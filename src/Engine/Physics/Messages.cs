using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>
/// Calls the trigger and collision callbacks of the components on a collider's own object and on the object of its body. A handler may
/// disable or destroy anything, so both colliders are checked again before each call.
/// </summary>
internal static class Messages
{
    private static readonly Collision collision = new();
    private static readonly List<Component> listeners = [];

    public static bool Reach(Solid first, Solid second) => !first.Removed && !second.Removed && first.Touchable && second.Touchable;

    public static void Tell(Solid first, Solid second, ContactPhase phase)
    {
        TellVisit(first, second, phase);
        TellVisit(second, first, phase);
    }

    private static void TellVisit(Solid receiver, Solid other, ContactPhase phase)
    {
        if (!Reach(receiver, other)) return;
        Gather(receiver, Callbacks.Trigger);
        foreach (var listener in listeners)
            if (listener.Running && Reach(receiver, other)) listener.CallTrigger(other.Owner, phase);
    }

    public static void Tell(Touch touch, ContactPhase phase)
    {
        TellTouch(touch, true, phase);
        TellTouch(touch, false, phase);
    }

    private static void TellTouch(Touch touch, bool toFirst, ContactPhase phase)
    {
        var (receiver, other) = toFirst ? (touch.First, touch.Second) : (touch.Second, touch.First);
        if (!Reach(receiver, other)) return;
        Gather(receiver, Callbacks.Collision);
        if (listeners.Count == 0) return;

        collision.Fill(touch, toFirst, other.Owner, phase);
        foreach (var listener in listeners)
            if (listener.Running && Reach(receiver, other)) listener.CallCollision(collision, phase);
    }

    private static void Gather(Solid receiver, Callbacks kind)
    {
        listeners.Clear();
        var own = receiver.Owner.SceneObject;
        Gather(own, kind);
        if (receiver.Holder is { } body && !ReferenceEquals(body.SceneObject, own)) Gather(body.SceneObject, kind);
    }

    private static void Gather(SceneObject item, Callbacks kind)
    {
        var components = item.Components;
        for (var i = 0; i < components.Count; i++)
            if (components[i].Running && (CallbackTable.Of(components[i]) & kind) != 0) listeners.Add(components[i]);
    }
}
