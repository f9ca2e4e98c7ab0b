using Rollendra.Bench;

/// <summary>The run time calls this, by its name and without a namespace, in a game that <see cref="StartFigures"/> has started.</summary>
internal static class StartupHook
{
    public static void Initialize() => Environment.Exit(StartFigures.PlayWatched());
}
