using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Counts what the graphics card is asked to draw, and keeps a software renderer from being asked for too much at once.</summary>
internal static class DrawCalls
{
    /// <summary>
    /// The most indices that one call should draw, because each triangle takes some hundred bytes in the queue of a software renderer. The
    /// stage (a level's still geometry) and large groups of equal meshes are drawn in portions.
    /// </summary>
    public const int MaxIndices = 3 * 150_000;

    /// <summary>What a call itself adds to the queue, in indices: a copy of all its settings.</summary>
    private const int CallWeight = 900;

    /// <summary>What the queue of a software renderer may hold at most, in indices.</summary>
    private const int MaxQueuedIndices = 2 * MaxIndices;

    /// <summary>What was put into the queue since the frame began or the queue was last emptied, in indices.</summary>
    private static long queued;

    /// <summary>Since the program began; for measuring.</summary>
    public static int Count { get; set; }

    public static bool IsSoftware { get; set; }

    public static void BeginFrame() => queued = 0;

    /// <summary>Call this before drawing many triangles: if the queue of a software renderer is too long, this waits for it.</summary>
    public static void WaitForRoom(GL gl, long indices)
    {
        Count++;
        queued += indices + CallWeight;
        if (!IsSoftware || queued <= MaxQueuedIndices) return;
        gl.Finish();
        queued = indices;
    }
}
