using System.Runtime.InteropServices;

namespace Rollendra.Engine.App;

/// <summary>
/// Gives the memory of a heavy level back to the operating system. Otherwise the garbage collector and the graphics driver keep it for a
/// long time, and the next level needs its memory in addition.
/// </summary>
public static partial class MemoryTrimmer
{
    /// <summary>In bytes. If the process uses less than this, there is enough memory left for the heaviest level.</summary>
    private const long Heavy = 450L << 20;

    /// <summary>Raised to have caches cleared.</summary>
    internal static event Action? Clearing;

    private static bool IsHeavy => Environment.WorkingSet > Heavy;

    /// <summary>To be called between two levels.</summary>
    public static void Clear()
    {
        if (!IsHeavy) return;
        Clearing?.Invoke();
        Collect();
    }

    /// <summary>
    /// Frees memory that is no longer used, if there is much of it. To be called between two pieces of work that each leave much garbage
    /// behind.
    /// </summary>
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
            // Only glibc has this function. Other C libraries give memory back by themselves.
        }
    }

    [LibraryImport("libc", EntryPoint = "malloc_trim")]
    private static partial int TrimNativeHeap(nuint kept);
}
