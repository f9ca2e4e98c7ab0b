using System.Runtime.InteropServices;

namespace Rollendra.Engine.App;

/// <summary>
/// Gives the memory of a heavy level back to the system. Left to themselves the collector and the driver keep it for long, and the next
/// level comes on top.
/// </summary>
public static partial class Leftovers
{
    /// <summary>In bytes. Below this, there is room for the heaviest level on top.</summary>
    private const long Heavy = 450L << 20;

    /// <summary>Whoever keeps things for speed's sake lets go of them.</summary>
    internal static event Action? Clearing;

    private static bool IsHeavy => Environment.WorkingSet > Heavy;

    /// <summary>Between two levels.</summary>
    public static void Clear()
    {
        if (!IsHeavy) return;
        Clearing?.Invoke();
        Collect();
    }

    /// <summary>Between two pieces of work that each leave much behind.</summary>
    public static void Collect()
    {
        if (!IsHeavy) return;
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        GC.WaitForPendingFinalizers();
        if (!OperatingSystem.IsLinux()) return;
        try
        {
            TrimNativeHeap(0);
        }
        catch (Exception error) when (error is EntryPointNotFoundException or DllNotFoundException)
        {
            // The other C libraries give memory back by themselves.
        }
    }

    [LibraryImport("libc", EntryPoint = "malloc_trim")]
    private static partial int TrimNativeHeap(nuint kept);
}
