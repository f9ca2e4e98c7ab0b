namespace Rollendra.Game.Scripting;

/// <summary>
/// Limits for scripts, because downloaded levels can't be trusted. The work of a script is counted in steps instead of measuring its time,
/// so that the result is the same on every machine. Running a node costs one step, plus one for each data link to it.
/// </summary>
public static class ScriptLimits
{
    public const int MaxNodes = 10_000;

    /// <summary>Limit for a single script.</summary>
    public const int MaxScriptStepsPerFrame = 200_000;

    /// <summary>
    /// Limit for all scripts of a level together. If it's exceeded, scripts with more than <see cref="ModestSteps"/> are stopped.
    /// </summary>
    public const int MaxLevelStepsPerFrame = 2_000_000;
    public const int ModestSteps = 500;

    /// <summary>Maximum nesting of branches and loops. Each of them needs space on the call stack.</summary>
    public const int MaxNesting = 200;

    /// <summary>Maximum depth of an object hierarchy. The engine traverses hierarchies recursively.</summary>
    public const int MaxHierarchyDepth = 256;

    /// <summary>Maximum number of components of a block. Finding a component is a linear search.</summary>
    public const int MaxComponents = 200;

    /// <summary>Cost of slow operations, in steps: handling an error, creating an object, starting a sound or writing to the log.</summary>
    public const int HeavyWorkSteps = 100;
}
