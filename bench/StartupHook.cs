using Rollendra.Bench;

/// <summary>
/// The .NET runtime calls this class in each game that <see cref="StartFigures"/> starts. It must have this name and no namespace.
/// </summary>
internal static class StartupHook
{
    public static void Initialize() => Environment.Exit(StartFigures.PlayWatched());
}
