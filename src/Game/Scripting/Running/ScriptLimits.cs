namespace Rollendra.Game.Scripting;

/// <summary>
/// How far a script may go; scripts come with strangers' levels. Work is counted in steps and not in time, so that a script is stopped
/// on every machine or on none. A plain node is one step, and so is each of its links.
/// </summary>
public static class ScriptLimits
{
    public const int MostNodes = 10_000;
    public const int MostStepsInFrame = 200_000;

    /// <summary>Of all scripts together. Beyond it only the modest ones go on.</summary>
    public const int MostStepsOfLevel = 2_000_000;
    public const int ModestSteps = 500;

    /// <summary>Side paths within each other; each takes room on the program's stack.</summary>
    public const int DeepestNesting = 200;

    /// <summary>Objects below each other, which the engine walks by recursion.</summary>
    public const int DeepestHierarchy = 256;

    /// <summary>Of one block; each search for one of them goes through all.</summary>
    public const int MostParts = 200;

    /// <summary>What a node counts that makes something, starts a sound or writes a line, and what an error counts.</summary>
    public const int HeavyStep = 100;
}
