using System.Runtime.InteropServices;

namespace Rollendra.Engine.App;

/// <summary>
/// Returns unused memory to the operating system after a large level. Otherwise the garbage collector and the graphics driver keep it for a
/// long time, and the next level needs even more.
/// </summary>
public static partial class MemoryTrimmer
{
    /// <summary>
    /// In bytes. While the process uses less than this, there is enough memory left for any level, and nothing has to be freed.
    /// </summary>
    private const long MuchMemory = 450L << 20;

    /// <summary>Raised by <see cref="Clear"/> before it frees memory. Handlers clear their caches.</summary>
    internal static event Action? Clearing;

    private static bool UsesMuchMemory => Environment.WorkingSet > MuchMemory;

    /// <summary>If the process uses much memory, clears caches and frees what is unused. Call this between two levels.</summary>
    public static void Clear()
    {
        if (!UsesMuchMemory) return;
        Clearing?.Invoke();
        Collect();
    }

    /// <summary>Like <see cref="Clear"/>, but keeps the caches. Call this between two tasks that each leave much garbage behind.</summary>
    public static void Collect()
    {
        if (!UsesMuchMemory) return;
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
