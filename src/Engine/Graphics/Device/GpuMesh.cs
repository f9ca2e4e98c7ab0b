using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>A mesh on the graphics card, with its parts one after another in the same buffers.</summary>
internal sealed class GpuMesh : IDisposable
{
    private readonly GL gl;
    private readonly uint array, vertices, indices;
    private static int lastId;
    private int vertexRoom, indexRoom;

    public GpuMesh(GL gl)
    {
        this.gl = gl;
        array = gl.GenVertexArray();
        vertices = gl.GenBuffer();
        indices = gl.GenBuffer();
        gl.BindVertexArray(array);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, indices);
        SurfaceVertex.Describe(gl);
    }

    /// <summary>Never the same for two meshes.</summary>
    public int Id { get; } = ++lastId;

    /// <summary>First index and number of indices of each part.</summary>
    public List<(int Start, int Count)> Parts { get; } = [];

    /// <summary>The frame in which it was last drawn.</summary>
    public long LastUse { get; set; }

    /// <summary>The version of the mesh that this copy was made from. If the mesh has another one now, the copy is outdated.</summary>
    public int SourceVersion { get; set; } = -1;

    public void Bind() => gl.BindVertexArray(array);

    public void Fill(List<SurfaceVertex> newVertices, List<int> newIndices, bool changesOften)
    {
        var usage = changesOften ? BufferUsageARB.StreamDraw : BufferUsageARB.StaticDraw;
        gl.BindVertexArray(array);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
        Write(BufferTargetARB.ArrayBuffer, CollectionsMarshal.AsSpan(newVertices), ref vertexRoom, usage);
        Write(BufferTargetARB.ElementArrayBuffer, CollectionsMarshal.AsSpan(newIndices), ref indexRoom, usage);
    }

    private void Write<T>(BufferTargetARB target, ReadOnlySpan<T> data, ref int room, BufferUsageARB usage) where T : unmanaged
    {
        if (data.Length > room || usage == BufferUsageARB.StaticDraw)
        {
            gl.BufferData(target, data, usage);
            room = data.Length;
        }
        else
        {
            gl.BufferSubData(target, 0, data);
        }
    }

    /// <summary>How many instances of the mesh one call should draw at most.</summary>
    public int MostInstances => DrawCalls.MostIndices / Math.Max(indexRoom, 1);

    public unsafe void Draw(int part, int instances)
    {
        var (start, count) = Parts[part];
        DrawCalls.Announce(gl, (long)count * instances);
        gl.DrawElementsInstanced(PrimitiveType.Triangles, (uint)count, DrawElementsType.UnsignedInt, (void*)(start * 4), (uint)instances);
    }

    public void Dispose()
    {
        gl.DeleteVertexArray(array);
        gl.DeleteBuffer(vertices);
        gl.DeleteBuffer(indices);
    }
}
