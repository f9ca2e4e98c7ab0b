using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphs;

/// <summary>Named variables that the tasks of a state machine share with each other and with other game code.</summary>
public sealed class Blackboard : Component
{
    [Stored] private Dictionary<string, object> variables = [];

    /// <summary>Returns the variable with this name. The first call creates it and determines its type.</summary>
    public Variable<T> Find<T>(string name)
    {
        if (!variables.TryGetValue(name, out var variable))
        {
            variable = new Variable<T>();
            variables[name] = variable;
        }

        return variable as Variable<T> ?? throw new InvalidCastException($"Variable [{name}] holds no [{typeof(T).Name}].");
    }

    public T Get<T>(string name) => Find<T>(name).Value;

    public void Set<T>(string name, T value) => Find<T>(name).Value = value;
}
