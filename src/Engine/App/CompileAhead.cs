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
    /// Has .NET record which methods this start needs, and compile those that the last start has needed. .NET ignores a record that is
    /// missing, damaged or from another build.
    /// </summary>
    /// <param name="folder">Where the record is kept.</param>
    public static void AsLastTime(string folder)
    {
        ProfileOptimization.SetProfileRoot(folder);
        ProfileOptimization.StartProfile("start.profile");
    }

    /// <summary>Compiles the types' methods, in this order, and runs none of them. Two cores are left to the game.</summary>
    public static void Methods(Func<IEnumerable<Type>> findTypes)
    {
        var helpers = Math.Min(Environment.ProcessorCount - 2, MaxThreads);

        // Lazy, so that the first helper searches for the types, and not the calling thread.
        var types = new Lazy<ConcurrentQueue<Type>>(() => new(findTypes()));
        for (var i = 0; i < helpers; i++)
        {
            Rehearse(() =>
            {
                while (types.Value.TryDequeue(out var type)) Compile(type);
            });
        }
    }

    /// <summary>
    /// Runs on another thread what the main thread will soon do itself, so that it's compiled by then. The work must not change anything or
    /// touch a scene.
    /// </summary>
    public static void Rehearse(Action work) => new Thread(() =>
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
