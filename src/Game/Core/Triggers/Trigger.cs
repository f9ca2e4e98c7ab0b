using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>
/// Notices when the first collider enters its trigger and when the last one leaves. Only solid colliders count, and only those with a
/// component of type T on the same object.
/// </summary>
public class Trigger<T> : Component where T : Component
{
    protected readonly HashSet<Collider> occupants = [];

    /// <summary>A copy of the set of colliders that are inside.</summary>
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
