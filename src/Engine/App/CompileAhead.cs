using System.Runtime;

namespace Rollendra.Engine.App;

/// <summary>
/// Most of a start goes into compiling. The run time notes which code a start needed, and at the next one compiles that on another core
/// before it is asked for. It passes over notes that are missing, damaged or from another build.
/// </summary>
public static class CompileAhead
{
    /// <param name="folder">Where the notes are kept.</param>
    public static void Begin(string folder)
    {
        ProfileOptimization.SetProfileRoot(folder);
        ProfileOptimization.StartProfile("start.profile");
    }
}
