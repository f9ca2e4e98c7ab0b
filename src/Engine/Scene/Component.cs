using Rollendra.Engine.App;
using Rollendra.Engine.Physics;

namespace Rollendra.Engine.Scene;

/// <summary>
/// Base class for the behaviour of scene objects. Subclasses override the callbacks that they need. Awake is called as soon as the
/// component is created on an active object, Start before its first frame or physics step.
/// </summary>
public abstract class Component : EngineObject
{
    [Stored] private bool enabled = true;
    private bool awake;

    public SceneObject SceneObject { get; private set; } = null!;

    public Transform Transform => SceneObject.Transform;

    public override string Name
    {
        get => SceneObject is null ? "" : SceneObject.Name;
        set => SceneObject.Name = value;
    }

    public string Tag => SceneObject.Tag;

    /// <summary>A disabled component still receives Awake, but no Start, Update, PhysicsStep or events.</summary>
    public bool Enabled
    {
        get => enabled;
        set
        {
            if (enabled == value) return;
            enabled = value;
            RefreshRunning();
        }
    }

    /// <summary>True if the component is enabled and awake, and its object is active.</summary>
    public bool Running { get; private set; }

    internal bool Started { get; set; }

    internal bool IsAwake => awake;

    protected virtual void Awake() { }
    protected virtual void OnEnable() { }
    protected virtual void Start() { }
    protected virtual void PhysicsStep() { }
    protected virtual void Update() { }

    /// <summary>
    /// Called after all updates, waits and tweens of the frame. Use it for cameras and other things that follow an object.
    /// </summary>
    protected virtual void AfterUpdate() { }
    protected virtual void OnDisable() { }
    protected virtual void OnDestroy() { }

    protected virtual void OnTriggerEnter(Collider other) { }
    protected virtual void OnTriggerStay(Collider other) { }
    protected virtual void OnTriggerExit(Collider other) { }
    protected virtual void OnCollisionEnter(Collision collision) { }
    protected virtual void OnCollisionStay(Collision collision) { }
    protected virtual void OnCollisionExit(Collision collision) { }

    /// <summary>Called when a child was added, removed or moved to another index.</summary>
    protected virtual void OnChildrenChanged() { }

    /// <summary>Called when the size of this interface element has changed.</summary>
    protected virtual void OnRectChanged() { }

    public T? GetComponent<T>() where T : class => SceneObject.GetComponent<T>();
    public T? GetComponentInParent<T>() where T : class => SceneObject.GetComponentInParent<T>();
    public T? GetComponentInChildren<T>(bool includeInactive = false) where T : class =>
        SceneObject.GetComponentInChildren<T>(includeInactive);
    public List<T> GetComponentsInChildren<T>(bool includeInactive = false) where T : class =>
        SceneObject.GetComponentsInChildren<T>(includeInactive);

    /// <summary>
    /// Starts a routine, and runs it up to its first wait. It is stopped if the component is destroyed or its object deactivated.
    /// </summary>
    public Routine StartRoutine(IEnumerator<Wait> steps) => Routines.Start(this, steps);

    /// <summary>Invokes a callback after a wait, unless the component is destroyed or its object deactivated before.</summary>
    public Routine After(Wait wait, Action action) => Routines.After(this, wait, action);

    public void StopAllRoutines() => Routines.StopAll(this);

    internal virtual void Attach(SceneObject to) => SceneObject = to;

    internal void Wake()
    {
        if (awake || !IsAlive) return;
        awake = true;
        Guard(static component => component.Awake());
        RefreshRunning();
    }

    /// <summary>Updates <see cref="Running"/> after the component, its object or a parent was enabled or disabled.</summary>
    internal void RefreshRunning()
    {
        var shouldRun = awake && enabled && IsAlive && SceneObject.ActiveInHierarchy;
        if (!SceneObject.ActiveInHierarchy) Routines.StopAll(this);
        if (shouldRun == Running) return;

        Running = shouldRun;
        if (shouldRun)
        {
            RunningComponents.Add(this);
            Guard(static component => component.OnEnable());
        }
        else
        {
            RunningComponents.Remove(this);
            Guard(static component => component.OnDisable());
        }
    }

    protected internal override void Remove()
    {
        // A transform can only be destroyed together with its object.
        if (this is Transform)
        {
            if (!SceneObject.IsAlive) base.Remove();
            return;
        }

        enabled = false;
        RefreshRunning();
        Routines.StopAll(this);
        if (awake) Guard(static component => component.OnDestroy());
        SceneObject.Detach(this);
        base.Remove();
    }

    internal void CallStart() => Guard(static component => component.Start());
    internal void CallPhysicsStep() => Guard(static component => component.PhysicsStep());
    internal void CallUpdate() => Guard(static component => component.Update());
    internal void CallAfterUpdate() => Guard(static component => component.AfterUpdate());
    internal void CallChildrenChanged() => Guard(static component => component.OnChildrenChanged());
    internal void CallRectChanged() => Guard(static component => component.OnRectChanged());

    internal void CallTrigger(Collider other, ContactPhase phase)
    {
        try
        {
            switch (phase)
            {
                case ContactPhase.Enter: OnTriggerEnter(other); break;
                case ContactPhase.Stay: OnTriggerStay(other); break;
                default: OnTriggerExit(other); break;
            }
        }
        catch (Exception error)
        {
            EngineLog.Exception(error, this);
        }
    }

    internal void CallCollision(Collision collision, ContactPhase phase)
    {
        try
        {
            switch (phase)
            {
                case ContactPhase.Enter: OnCollisionEnter(collision); break;
                case ContactPhase.Stay: OnCollisionStay(collision); break;
                default: OnCollisionExit(collision); break;
            }
        }
        catch (Exception error)
        {
            EngineLog.Exception(error, this);
        }
    }

    /// <summary>Invokes a callback, and logs its exceptions so that other components continue.</summary>
    private void Guard(Action<Component> call)
    {
        try
        {
            call(this);
        }
        catch (Exception error)
        {
            EngineLog.Exception(error, this);
        }
    }
}
