namespace Rollendra.Game.Scripting.Nodes;

/// <summary>Runs the path at True when the condition holds, else the one at False. Afterwards the main path goes on.</summary>
public sealed class If : NodeBase
{
    [Input] public bool condition;
    [Run] public Node? @true;
    [Run] public Node? @false;

    public override void Run() => TriggerNodeRun(condition ? @true : @false);
}

/// <summary>Runs the path at Iteration as often as Count says. The output I begins with Start and grows by 1 each time.</summary>
public sealed class For : NodeBase
{
    [Input] public int start;
    [Input] public int count;
    [Run] public Node? iteration;
    [Output] public int i;

    public override void Run()
    {
        for (var pass = 0; pass < count; pass++)
        {
            SpendSteps(1);
            i = start + pass;
            TriggerNodeRun(iteration);
        }
    }
}

/// <summary>
/// Runs the path at Iteration again and again while the condition holds. The condition is computed anew before each pass; a script whose
/// loop doesn't end is stopped.
/// </summary>
public sealed class While : NodeBase
{
    [Input] public bool condition;
    [Run] public Node? iteration;

    public override void Run()
    {
        while (condition)
        {
            TriggerNodeRun(iteration);
            Require(Runtime).RefreshInputs();
        }
    }
}

/// <summary>Tells whether A is greater than B.</summary>
public sealed class GreaterThan : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public bool result;

    public override void Run() => result = a > b;
}

/// <summary>Tells whether A is at least as great as B.</summary>
public sealed class GreaterThanOrEqual : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public bool result;

    public override void Run() => result = a >= b;
}

/// <summary>Tells whether A is less than B.</summary>
public sealed class LessThan : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public bool result;

    public override void Run() => result = a < b;
}

/// <summary>Tells whether A is at most as great as B.</summary>
public sealed class LessThanOrEqual : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public bool result;

    public override void Run() => result = a <= b;
}

/// <summary>Tells whether A and B are exactly the same number. Computed numbers seldom are.</summary>
public sealed class Equals : NodeBase
{
    [Input] public float a;
    [Input] public float b;
    [Output] public bool result;

    public override void Run() => result = a == b;
}
