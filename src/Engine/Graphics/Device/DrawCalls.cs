using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Counts what the graphics card is asked to draw, and keeps a software renderer from being asked for too much at once.</summary>
internal static class DrawCalls
{
    /// <summary>
    /// The most indices that one call should draw, because each triangle takes some hundred bytes in the queue of a software renderer. The
    /// stage (a level's still geometry) and large groups of equal meshes are drawn in portions.
    /// </summary>
    public const int MostIndices = 3 * 150_000;

    /// <summary>What a call itself adds to the queue, in indices: a copy of all its settings.</summary>
    private const int CallWeight = 900;

    private static long waiting;

    /// <summary>Since the program began; for measuring.</summary>
    public static int Count { get; set; }

    public static bool IsSoftware { get; set; }

    public static void BeginFrame() => waiting = 0;

    /// <summary>Call this before drawing many triangles: if the queue of a software renderer is too long, this waits for it.</summary>
    public static void Announce(GL gl, long indices)
    {
        Count++;
        waiting += indices + CallWeight;
        if (!IsSoftware || waiting <= 2 * MostIndices) return;
        gl.Finish();
        waiting = indices;
    }
}
