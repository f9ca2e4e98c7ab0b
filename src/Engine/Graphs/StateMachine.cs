using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphs;

/// <summary>
/// Base class for state machines that control an object. They are updated in physics steps, so that they behave the same at every frame
/// rate. When a state machine is disabled and enabled again, it restarts with its first state.
/// </summary>
public abstract class StateMachine : Component
{
    private State? firstState;

    public Blackboard Blackboard => field ??= GetComponent<Blackboard>() ?? SceneObject.AddComponent<Blackboard>();

    public State? Current { get; private set; }

    /// <summary>Creates the states and the transitions between them.</summary>
    /// <returns>The first state.</returns>
    protected abstract State Build();

    protected State State(string name, params ActionTask[] actions) => new(this, name, actions);

    protected Variable<T> Variable<T>(string name) => Blackboard.Find<T>(name);

    protected override void PhysicsStep()
    {
        if (Current == null) Enter(firstState ??= Build());

        // An action may have disabled the state machine.
        if (Current?.Update() is { } next && Running) Enter(next);
    }

    protected override void OnDisable()
    {
        Current?.Leave();
        Current = null;
    }

    private void Enter(State next)
    {
        Current?.Leave();
        Current = next;
        next.Enter();
    }
}
