using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Counts draw calls, and limits how much work a software renderer has in its queue.</summary>
internal static class DrawCalls
{
    /// <summary>
    /// The number of indices that a draw call shouldn't exceed, because each triangle takes some hundred bytes in the queue of a software
    /// renderer. The stage (a level's static geometry) and groups of equal meshes are split accordingly.
    /// </summary>
    public const int MaxIndices = 3 * 150_000;

    /// <summary>Each call also queues a copy of the OpenGL state. That takes as much memory as this number of indices.</summary>
    private const int IndicesPerCall = 900;

    private const int MaxQueuedIndices = 2 * MaxIndices;

    /// <summary>The number of indices queued since the frame began or the queue was last emptied.</summary>
    private static long queuedIndices;

    /// <summary>The number of draw calls since the program started, for benchmarks.</summary>
    public static int Count { get; set; }

    public static bool IsSoftware { get; set; }

    public static void BeginFrame() => queuedIndices = 0;

    /// <summary>Call this before each large draw call. If the queue of a software renderer is full, this waits until it is empty.</summary>
    public static void WaitForQueue(GL gl, long indices)
    {
        Count++;
        queuedIndices += indices + IndicesPerCall;
        if (!IsSoftware || queuedIndices <= MaxQueuedIndices) return;
        gl.Finish();
        queuedIndices = indices;
    }
}
