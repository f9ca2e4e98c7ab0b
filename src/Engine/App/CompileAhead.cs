using System.Collections.Concurrent;
using System.Reflection;
using System.Runtime;
using System.Runtime.CompilerServices;

namespace Rollendra.Engine.App;

/// <summary>
/// Compiles code on idle cores before it's needed. Otherwise most of the start-up time goes into compiling methods at their first call.
/// </summary>
public static class CompileAhead
{
    private const BindingFlags OwnMembers =
        BindingFlags.DeclaredOnly | BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic;

    /// <summary>More threads would only wait for each other.</summary>
    private const int MaxThreads = 4;

    /// <summary>
    /// Compiles the methods that the previous run needed at its start, and records those of this run. .NET does both in the background. It
    /// ignores a profile that is missing, damaged or from another build.
    /// </summary>
    /// <param name="folder">Folder of the recorded profile.</param>
    public static void UseStartProfile(string folder)
    {
        ProfileOptimization.SetProfileRoot(folder);
        ProfileOptimization.StartProfile("start.profile");
    }

    /// <summary>
    /// Compiles the methods of some types in the background, without calling them. Takes the types in the order in which
    /// <paramref name="findTypes"/> returns them. Leaves two cores to the game.
    /// </summary>
    public static void CompileMethods(Func<IEnumerable<Type>> findTypes)
    {
        var threadCount = Math.Min(Environment.ProcessorCount - 2, MaxThreads);

        // Lazy, so that findTypes() runs on the first of these threads and not on the calling one.
        var types = new Lazy<ConcurrentQueue<Type>>(() => new(findTypes()));
        for (var i = 0; i < threadCount; i++)
        {
            WarmUpInBackground(() =>
            {
                while (types.Value.TryDequeue(out var type)) Compile(type);
            });
        }
    }

    /// <summary>
    /// Starts a thread that does the same work as the main thread will soon do, so that its methods are compiled by then. The work must not
    /// change any state or use a scene.
    /// </summary>
    public static void WarmUpInBackground(Action work) => new Thread(() =>
    {
        try
        {
            work();
        }
        catch (Exception error)
        {
            // The main thread will meet the same error when it does this work, and will handle it.
            EngineLog.Warning($"A rehearsal failed: {error.Message}");
        }
    })
    { IsBackground = true, Name = "Rehearsal" }.Start();

    private static void Compile(Type type)
    {
        if (type.ContainsGenericParameters || type.IsSubclassOf(typeof(Delegate))) return;
        MethodBase[] methods = [.. type.GetConstructors(OwnMembers), .. type.GetMethods(OwnMembers)];
        foreach (var method in methods)
            if (!method.IsAbstract && !method.ContainsGenericParameters) RuntimeHelpers.PrepareMethod(method.MethodHandle);
    }
}
