namespace Rollendra.Game.Scripting;

/// <summary>
/// The limits for scripts, which may come with levels of strangers. Work is counted in steps and not in time, so that a script is stopped
/// either on every machine or on none. A plain node counts as one step, and so does each of its links.
/// </summary>
public static class ScriptLimits
{
    public const int MaxNodes = 10_000;
    /// <summary>The limit for a single script.</summary>
    public const int MaxScriptStepsPerFrame = 200_000;

    /// <summary>
    /// The limit for all scripts of a level together. If they exceed it, those with more than <see cref="ModestSteps"/> are stopped.
    /// </summary>
    public const int MaxLevelStepsPerFrame = 2_000_000;
    public const int ModestSteps = 500;

    /// <summary>How many side paths may be nested. Each takes up space on the program's stack.</summary>
    public const int MaxNesting = 200;

    /// <summary>How deep a hierarchy of objects may be, because the engine walks through it by recursion.</summary>
    public const int MaxHierarchyDepth = 256;

    /// <summary>How many components a block may have, because each search for one of them goes through all.</summary>
    public const int MaxComponents = 200;

    /// <summary>How many steps count for an error, and for a node that creates an object, starts a sound or writes a line.</summary>
    public const int HeavyWorkSteps = 100;
}
