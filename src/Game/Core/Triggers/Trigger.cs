using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>A volume that notices when the first solid collider with a certain component beside it enters, and the last leaves.</summary>
public class Trigger<T> : Component where T : Component
{
    protected readonly HashSet<Collider> occupants = [];

    /// <summary>A copy.</summary>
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
