using System.Collections.Concurrent;
using System.Reflection;
using System.Runtime;
using System.Runtime.CompilerServices;

namespace Rollendra.Engine.App;

/// <summary>Most of a start goes into compiling code on its first call. Idle cores can do that before it is asked for.</summary>
public static class CompileAhead
{
    private const BindingFlags OwnMembers =
        BindingFlags.DeclaredOnly | BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic;

    /// <summary>More of them would only wait for each other.</summary>
    private const int MostHelpers = 4;

    /// <summary>
    /// The run time notes which code a start needed, and at the next one compiles that. It passes over notes that are missing, damaged or
    /// from another build.
    /// </summary>
    /// <param name="folder">Where the notes are kept.</param>
    public static void AsLastTime(string folder)
    {
        ProfileOptimization.SetProfileRoot(folder);
        ProfileOptimization.StartProfile("start.profile");
    }

    /// <summary>Compiles the types' methods, in this order, and runs none of them. Two cores are left to the game.</summary>
    public static void Methods(Func<IEnumerable<Type>> find)
    {
        var helpers = Math.Min(Environment.ProcessorCount - 2, MostHelpers);
        var types = new Lazy<ConcurrentQueue<Type>>(() => new(find()));
        for (var i = 0; i < helpers; i++)
        {
            Rehearse(() =>
            {
                while (types.Value.TryDequeue(out var type)) Compile(type);
            });
        }
    }

    /// <summary>Does beside the main thread what that will soon do itself. The work must change nothing, and touch no scene.</summary>
    public static void Rehearse(Action work) => new Thread(() =>
    {
        try
        {
            work();
        }
        catch (Exception error)
        {
            // The game meets the same trouble when it is its turn, and knows what to say.
            EngineLog.Warning($"A rehearsal failed: {error.Message}");
        }
    })
    { IsBackground = true, Name = "Rehearsal" }.Start();

    private static void Compile(Type type)
    {
        if (type.ContainsGenericParameters || type.IsSubclassOf(typeof(Delegate))) return;
        foreach (var method in (MethodBase[])[.. type.GetConstructors(OwnMembers), .. type.GetMethods(OwnMembers)])
            if (!method.IsAbstract && !method.ContainsGenericParameters) RuntimeHelpers.PrepareMethod(method.MethodHandle);
    }
}
