using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>
/// Reports when the first collider enters the trigger and when the last one leaves it. Ignores other triggers, and colliders without a
/// component of type T on the same object.
/// </summary>
public class Trigger<T> : Component where T : Component
{
    protected readonly HashSet<Collider> occupants = [];

    /// <summary>The colliders inside the trigger, as a copy.</summary>
    public HashSet<Collider> Occupants => [.. occupants];

    protected virtual void OnFirstEnter(Collider other) { }
    protected virtual void OnLastExit(Collider other) { }

    protected override void OnTriggerEnter(Collider other)
    {
        if (other.IsTrigger || other.GetComponent<T>() is null) return;
        occupants.Add(other);
        if (occupants.Count == 1) OnFirstEnter(other);
    }

    protected override void OnTriggerExit(Collider other)
    {
        if (occupants.Remove(other) && occupants.Count == 0) OnLastExit(other);
    }
}
