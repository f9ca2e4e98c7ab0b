namespace Rollendra.Engine.Scene;

/// <summary>
/// Base class of scene objects, components and assets. A destroyed object equals null, but can still be used as a dictionary key. Generic
/// code must call <c>Equals(null)</c>, because == on a type parameter only compares references.
/// </summary>
public abstract class EngineObject
{
    /// <summary>Raised once, when the object has been destroyed.</summary>
    public event Action<EngineObject>? Destroyed;

    public virtual string Name { get; set; } = "";

    public bool IsAlive { get; private set; } = true;

    /// <summary>Set when the destruction begins, so that callbacks can't destroy the object a second time.</summary>
    internal bool IsBeingDestroyed { get; private set; }

    /// <summary>Destroys the object before the call returns.</summary>
    public static void DestroyNow(EngineObject? target)
    {
        if (target is null || target.IsBeingDestroyed) return;
        target.IsBeingDestroyed = true;
        target.Remove();
    }

    /// <summary>Destroys the object at the end of the frame, or after some seconds of game time.</summary>
    public static void DestroyLater(EngineObject? target, float seconds = 0)
    {
        if (target is null || !target.IsAlive) return;
        DestroyQueue.Add(target, seconds);
    }

    /// <summary>Called when the object is destroyed. Overrides have to call the base method last.</summary>
    protected internal virtual void Remove()
    {
        IsAlive = false;
        Destroyed?.Invoke(this);
        Destroyed = null;
    }

    public static bool operator ==(EngineObject? a, EngineObject? b)
    {
        if (ReferenceEquals(a, b)) return true;
        var aGone = a is null || !a.IsAlive;
        var bGone = b is null || !b.IsAlive;
        return aGone && bGone;
    }

    public static bool operator !=(EngineObject? a, EngineObject? b) => !(a == b);

    public override bool Equals(object? other) => ReferenceEquals(this, other) || (other is null && !IsAlive);

    public override int GetHashCode() => System.Runtime.CompilerServices.RuntimeHelpers.GetHashCode(this);

    public override string ToString() => $"{Name} ({GetType().Name})";
}
