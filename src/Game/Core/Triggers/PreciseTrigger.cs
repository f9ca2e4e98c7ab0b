using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>
/// Trigger that collects its occupants again in every physics step, so that it also notices when one is destroyed or deactivated inside.
/// An occupant is a component of type T on the object of a solid collider. It counts once, even if several of its colliders are inside.
/// </summary>
public abstract class PreciseTrigger<T> : Component where T : Component
{
    private List<T> current = [];
    private List<T> last = [];

    protected virtual void OnEnter(T occupant) { }

    /// <summary>Called in every physics step while the occupant is inside, including the first one.</summary>
    protected virtual void OnStay(T occupant) { }

    /// <summary>The occupant may already be destroyed.</summary>
    protected virtual void OnExit(T occupant) { }

    /// <summary>Called when an occupant enters the empty trigger.</summary>
    protected virtual void OnFirstEnter(T occupant) { }

    /// <summary>Called when the trigger becomes empty. The occupant may already be destroyed.</summary>
    protected virtual void OnLastExit(T occupant) { }

    protected override void OnTriggerStay(Collider other)
    {
        if (other.IsTrigger || other.GetComponent<T>() is not { } occupant) return;
        if (current.Contains(occupant)) return;
        current.Add(occupant);
        OnStay(occupant);
    }

    /// <summary>Compares the occupants of this step with those of the previous step, and raises the events.</summary>
    protected override void PhysicsStep()
    {
        try
        {
            RaiseChanges(now: current, before: last);
        }
        finally
        {
            // Start the next step with an empty list, even after an exception in a derived class. Otherwise, the current occupants would
            // stay in the list forever.
            last.Clear();
            (last, current) = (current, last);
        }
    }

    /// <summary>Calls OnExit for all occupants. For triggers whose effect has to end when they are disabled or destroyed.</summary>
    protected void ReleaseOccupants()
    {
        var inside = last.Union(current).ToList();
        last.Clear();
        current.Clear();
        foreach (var occupant in inside) OnExit(occupant);
    }

    private void RaiseChanges(List<T> now, List<T> before)
    {
        foreach (var occupant in now)
            if (!before.Contains(occupant)) OnEnter(occupant);
        foreach (var occupant in before)
            if (!now.Contains(occupant)) OnExit(occupant);
        if (before.Count == 0 && now.Count > 0) OnFirstEnter(now[0]);
        if (before.Count > 0 && now.Count == 0) OnLastExit(before[0]);
    }
}
