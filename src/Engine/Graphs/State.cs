/*
 * Runs a state's actions and picks its successor. Enter restarts the clock and the actions, Update
 * advances both before testing transitions, and Leave stops actions still running. Update only
 * returns the next state; its caller makes the switch.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphs;

/// <summary>A state with its actions and transitions. If several transitions are possible, the first one is taken.</summary>
public sealed class State
{
    private readonly Component owner;
    private readonly ActionTask[] actions;
    private readonly List<(ConditionTask Condition, State Next)> transitions = [];
    private float elapsed;

    internal State(Component owner, string name, ActionTask[] actions)
    {
        this.owner = owner;
        this.actions = actions;
        Name = name;
        foreach (var action in actions) action.Bind(owner);
    }

    public string Name { get; }

    public State When(ConditionTask condition, State next)
    {
        condition.Bind(owner);
        transitions.Add((condition, next));
        return this;
    }

    public State When(Func<bool> condition, State next) => When(new FunctionCondition(condition), next);

    /// <summary>
    /// Reads the delay at each check, so a computed one may change while the state is active.
    /// </summary>
    public State After(Parameter<float> seconds, State next) => When(() => elapsed >= seconds.Value, next);

    internal void Enter()
    {
        elapsed = 0;
        foreach (var action in actions) action.Execute();
    }

    /// <returns>The next state, or null to stay in this one.</returns>
    internal State? Update()
    {
        elapsed += Clock.Delta;
        foreach (var action in actions) action.Update();
        // Tested after the updates, so a condition sees an action that ended in this step.
        foreach (var (condition, next) in transitions)
            if (condition.Check()) return next;
        return null;
    }

    internal void Leave()
    {
        // EndAction skips actions that have already ended, so their OnStop isn't called twice.
        foreach (var action in actions) action.EndAction();
    }
}
