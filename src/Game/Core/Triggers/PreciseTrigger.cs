using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>
/// Finds out anew in every physics step which objects are inside its trigger collider, so that it also notices when one is destroyed or
/// deactivated inside. An occupant is a component on the object of a solid collider, and counts once even if several of its colliders are
/// inside.
/// </summary>
public abstract class PreciseTrigger<T> : Component where T : Component
{
    private List<T> current = [];
    private List<T> last = [];

    protected virtual void OnEnter(T occupant) { }

    /// <summary>Called in every physics step in which the occupant is inside, including the first.</summary>
    protected virtual void OnStay(T occupant) { }

    /// <summary>The occupant may be destroyed by now.</summary>
    protected virtual void OnExit(T occupant) { }

    /// <summary>Called if nothing was inside before.</summary>
    protected virtual void OnFirstEnter(T occupant) { }

    /// <summary>Called if nothing is inside any more. The occupant may be destroyed by now.</summary>
    protected virtual void OnLastExit(T occupant) { }

    protected override void OnTriggerStay(Collider other)
    {
        if (other.IsTrigger || other.GetComponent<T>() is not { } occupant) return;
        if (current.Contains(occupant)) return;
        current.Add(occupant);
        OnStay(occupant);
    }

    /// <summary>Compares who was inside in this step with who was inside in the one before, and raises the events.</summary>
    protected override void PhysicsStep()
    {
        try
        {
            RaiseChanges(now: current, before: last);
        }
        finally
        {
            // The next step compares with this one and begins with an empty list. That's also needed after an error in a derived class,
            // otherwise the same balls would count as inside for ever.
            last.Clear();
            (last, current) = (current, last);
        }
    }

    /// <summary>Calls OnExit for all occupants. For triggers whose effect has to end when they are hidden or destroyed.</summary>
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
