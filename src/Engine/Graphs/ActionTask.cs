using Rollendra.Engine.App;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphs;

/// <summary>An action of a state. It starts when the state is entered, and is updated until it ends or the state is left.</summary>
public abstract class ActionTask : GraphTask
{
    public bool IsRunning { get; private set; }

    /// <summary>Seconds of game time since the action started.</summary>
    protected float ElapsedTime { get; private set; }

    public void Execute()
    {
        IsRunning = true;
        ElapsedTime = 0;
        OnExecute();
    }

    public void Update()
    {
        if (!IsRunning) return;
        ElapsedTime += Clock.Delta;
        OnUpdate();
    }

    public void EndAction()
    {
        if (!IsRunning) return;
        IsRunning = false;
        OnStop();
    }

    protected virtual void OnExecute() { }
    protected virtual void OnUpdate() { }

    /// <summary>Called when the action has ended, or when the state is left before that.</summary>
    protected virtual void OnStop() { }
}

/// <summary>An action that controls a component. By default, this is the component of that type on the state machine's object.</summary>
public abstract class ActionTask<TAgent> : ActionTask where TAgent : Component
{
    public TAgent Agent { get; set; } = null!;

    public override void Bind(Component owner)
    {
        base.Bind(owner);
        Agent ??= owner.GetComponent<TAgent>()
            ?? throw new InvalidOperationException($"[{GetType().Name}] needs a [{typeof(TAgent).Name}] on [{owner.Name}].");
    }
}
