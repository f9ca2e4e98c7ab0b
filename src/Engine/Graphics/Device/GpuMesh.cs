using System.Runtime.InteropServices;
using Silk.NET.OpenGL;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>A mesh on the graphics card. All submeshes share the same buffers.</summary>
internal sealed class GpuMesh : IDisposable
{
    private readonly GL gl;
    private readonly uint array, vertices, indices;
    private static int lastId;

    /// <summary>How many vertices and indices fit into the buffers.</summary>
    private int vertexCapacity, indexCapacity;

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

    /// <summary>A unique id for sorting.</summary>
    public int Id { get; } = ++lastId;

    /// <summary>The first index and the number of indices of each submesh.</summary>
    public List<(int Start, int Count)> Parts { get; } = [];

    /// <summary>The <see cref="InstanceData.UvFit"/> for materials with tiles.</summary>
    public Vector4 TileFit { get; set; } = InstanceData.UnchangedUv;

    /// <summary>The frame in which the mesh was last drawn.</summary>
    public long LastUse { get; set; }

    /// <summary>The <see cref="Mesh.Version"/> that was uploaded last, or -1. The copy is outdated if the mesh has another one.</summary>
    public int SourceVersion { get; set; } = -1;

    public void Bind() => gl.BindVertexArray(array);

    public void Fill(List<SurfaceVertex> newVertices, List<int> newIndices, bool changesOften)
    {
        var usage = changesOften ? BufferUsageARB.StreamDraw : BufferUsageARB.StaticDraw;
        gl.BindVertexArray(array);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
        Upload(BufferTargetARB.ArrayBuffer, CollectionsMarshal.AsSpan(newVertices), ref vertexCapacity, usage);
        Upload(BufferTargetARB.ElementArrayBuffer, CollectionsMarshal.AsSpan(newIndices), ref indexCapacity, usage);
    }

    /// <summary>Replaces the content of a buffer. Buffers that change often are reused if they are large enough.</summary>
    private void Upload<T>(BufferTargetARB target, ReadOnlySpan<T> data, ref int capacity, BufferUsageARB usage) where T : unmanaged
    {
        if (data.Length > capacity || usage == BufferUsageARB.StaticDraw)
        {
            gl.BufferData(target, data, usage);
            capacity = data.Length;
        }
        else
        {
            gl.BufferSubData(target, 0, data);
        }
    }

    /// <summary>The maximum number of instances in one draw call; see <see cref="DrawCalls.MaxIndices"/>.</summary>
    public int MaxInstances => DrawCalls.MaxIndices / Math.Max(indexCapacity, 1);

    public unsafe void Draw(int part, int instances)
    {
        var (start, count) = Parts[part];
        DrawCalls.WaitForQueue(gl, (long)count * instances);
        var startInBytes = start * sizeof(int);
        gl.DrawElementsInstanced(PrimitiveType.Triangles, (uint)count, DrawElementsType.UnsignedInt, (void*)startInBytes, (uint)instances);
    }

    public void Dispose()
    {
        gl.DeleteVertexArray(array);
        gl.DeleteBuffer(vertices);
        gl.DeleteBuffer(indices);
    }
}
