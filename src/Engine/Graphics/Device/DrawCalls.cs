using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Counts what the graphics card is asked to draw, and keeps a software renderer from being asked for too much at once.</summary>
internal static class DrawCalls
{
    /// <summary>Of a software renderer's queue, in which each triangle takes some hundred bytes. Larger heaps come in portions.</summary>
    public const int MostIndices = 3 * 150_000;

    /// <summary>In indices: each call waits there with a copy of all its settings.</summary>
    private const int CallWeight = 900;

    private static long waiting;

    /// <summary>Since the program began; for measuring.</summary>
    public static int Count { get; set; }

    public static bool IsSoftware { get; set; }

    public static void BeginFrame() => waiting = 0;

    /// <summary>Before a call that may draw many triangles.</summary>
    public static void Announce(GL gl, long indices)
    {
        Count++;
        waiting += indices + CallWeight;
        if (!IsSoftware || waiting <= 2 * MostIndices) return;
        gl.Finish();
        waiting = indices;
    }
}
