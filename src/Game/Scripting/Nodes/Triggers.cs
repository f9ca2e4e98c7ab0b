using Rollendra.Engine.Physics;

namespace Rollendra.Game.Scripting.Nodes;

/// <summary>Base class of triggers. The runtime only runs a trigger to update its inputs, so Run() does nothing.</summary>
public abstract class TriggerBase : NodeBase, ITrigger
{
    private bool enabled;

    public event Action? OnFire;

    public bool Enabled
    {
        set
        {
            if (enabled == value) return;
            enabled = value;
            if (value) SwitchOn();
            else SwitchOff();
        }
    }

    public void TriggerRun() => OnFire?.Invoke();

    public override void Run() { }

    protected virtual void SwitchOn() { }

    protected virtual void SwitchOff() { }
}

/// <summary>Fires once, when the script starts.</summary>
public sealed class StartTrigger : TriggerBase
{
    public void TriggerStart() => TriggerRun();
}

/// <summary>Fires in every frame.</summary>
public sealed class FrameTrigger : TriggerBase
{
    private SceneObject? update;

    /// <summary>Updates are received on a separate object, so that the script continues while its block is inactive.</summary>
    protected override void SwitchOn()
    {
        update = new SceneObject("Update");
        update.AddComponent<UpdateCallback>().Trigger = this;
    }

    protected override void SwitchOff() => EngineObject.DestroyNow(update);
}

/// <summary>Receives the updates for a frame trigger.</summary>
public sealed class UpdateCallback : Component
{
    public FrameTrigger? Trigger { get; set; }

    protected override void Update() => Trigger?.TriggerRun();
}

/// <summary>
/// Base class of triggers that fire when something enters or leaves a collider. If no target is set, it's the collider of the script's
/// block.
/// </summary>
public abstract class ContactTrigger : TriggerBase
{
    private TriggerCallback? callback;

    [Context] public GraphContext? context;
    [Input] public Collider? target;
    [Output] public Collider? collider;

    public void RunTrigger(Collider other)
    {
        collider = other;
        TriggerRun();
    }

    protected abstract void SubscribeTo(TriggerCallback callback);

    protected override void SwitchOn()
    {
        var watched = target is { IsAlive: true } ? target.SceneObject : Require(context).HostObject;
        callback = watched.AddComponent<TriggerCallback>();
        SubscribeTo(callback);
    }

    protected override void SwitchOff() => EngineObject.DestroyNow(callback);
}

/// <summary>Fires when something enters the collider.</summary>
public sealed class ContactEnterTrigger : ContactTrigger
{
    protected override void SubscribeTo(TriggerCallback callback) => callback.OnEnter += RunTrigger;
}

/// <summary>Fires when something leaves the collider.</summary>
public sealed class ContactExitTrigger : ContactTrigger
{
    protected override void SubscribeTo(TriggerCallback callback) => callback.OnExit += RunTrigger;
}
