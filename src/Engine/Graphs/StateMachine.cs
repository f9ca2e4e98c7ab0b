using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphs;

/// <summary>
/// Runs a graph of states for its object, with the blackboard beside it. It is updated in physics steps, so that it does the same at every
/// frame rate. After it has been disabled, it begins again with its first state.
/// </summary>
public abstract class StateMachine : Component
{
    private State? firstState;

    public Blackboard Blackboard => field ??= GetComponent<Blackboard>() ?? SceneObject.AddComponent<Blackboard>();

    public State? Current { get; private set; }

    /// <summary>Makes the states and the transitions between them.</summary>
    /// <returns>The first state.</returns>
    protected abstract State Build();

    protected State State(string name, params ActionTask[] actions) => new(this, name, actions);

    protected Variable<T> Variable<T>(string name) => Blackboard.Find<T>(name);

    protected override void PhysicsStep()
    {
        if (Current == null) Enter(firstState ??= Build());

        // An action may have disabled the machine.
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
