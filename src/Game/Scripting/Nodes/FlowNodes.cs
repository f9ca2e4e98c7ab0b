namespace Rollendra.Game.Scripting.Nodes;

/// <summary>Runs one of two branches. Afterwards, the main path continues.</summary>
public sealed class If : NodeBase
{
    [Input] public bool condition;
    [Run] public Node? @true;
    [Run] public Node? @false;

    public override void Run() => TriggerNodeRun(condition ? @true : @false);
}

/// <summary>Runs the loop body the given number of times.</summary>
public sealed class For : NodeBase
{
    [Input] public int start;
    [Input] public int count;

    /// <summary>First node of the loop body.</summary>
    [Run] public Node? iteration;

    /// <summary>Loop counter for the nodes of the loop body. It begins with <see cref="start"/>.</summary>
    [Output] public int i;

    public override void Run()
    {
        for (var pass = 0; pass < count; pass++)
        {
            SpendSteps(1);

            // The loop body reads the output i.
            i = start + pass;
            TriggerNodeRun(iteration);
        }
    }
}

/// <summary>Runs the loop body while the condition is true. Endless loops exceed the limits for scripts, which stops the script.</summary>
public sealed class While : NodeBase
{
    [Input] public bool condition;

    /// <summary>First node of the loop body.</summary>
    [Run] public Node? iteration;

    public override void Run()
    {
        while (condition)
        {
            TriggerNodeRun(iteration);

            // Updates the condition.
            Require(Runtime).RefreshInputs();
        }
    }
}

public sealed class GreaterThan : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public bool result;

    public override void Run() => result = a > b;
}

public sealed class GreaterThanOrEqual : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public bool result;

    public override void Run() => result = a >= b;
}

public sealed class LessThan : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public bool result;

    public override void Run() => result = a < b;
}

public sealed class LessThanOrEqual : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public bool result;

    public override void Run() => result = a <= b;
}

/// <summary>Compares two numbers without a tolerance for rounding errors.</summary>
public sealed class Equals : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public bool result;

    public override void Run() => result = a == b;
}
