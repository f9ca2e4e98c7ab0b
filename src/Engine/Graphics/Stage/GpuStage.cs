using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>The stage (the still geometry of a level) on the graphics card.</summary>
internal sealed class GpuStage : IDisposable
{
    /// <summary>In indices. Up to this size, drawing the parts between two visible ones costs less than another draw call.</summary>
    private const int MaxGapToDraw = 900;

    private readonly GL gl;
    private readonly uint array, vertices, indices, streamedIndices, casterArray, casterVertices, casterIndices;
    private readonly uint volume, paper, print;
    private readonly Overdraw overdraw = new();
    private int[] zeros = new int[256];

    public GpuStage(GL gl, StageGeometry geometry, LightVolume light, PaperSheet sheet)
    {
        this.gl = gl;
        Geometry = geometry;
        Light = light;
        Sheet = sheet;
        Layers = geometry.Parts.Aggregate(0u, (layers, part) => layers | 1u << part.Layer);
        array = gl.GenVertexArray();
        gl.BindVertexArray(array);
        vertices = Upload<SurfaceVertex>(BufferTargetARB.ArrayBuffer, CollectionsMarshal.AsSpan(geometry.Vertices));
        SurfaceVertex.Describe(gl);
        indices = Upload<int>(BufferTargetARB.ElementArrayBuffer, CollectionsMarshal.AsSpan(geometry.Indices));
        streamedIndices = gl.GenBuffer();

        casterArray = gl.GenVertexArray();
        gl.BindVertexArray(casterArray);
        casterVertices = Upload<System.Numerics.Vector3>(BufferTargetARB.ArrayBuffer, CollectionsMarshal.AsSpan(geometry.CasterVertices));
        casterIndices = Upload<int>(BufferTargetARB.ElementArrayBuffer, CollectionsMarshal.AsSpan(geometry.CasterIndices));
        gl.EnableVertexAttribArray(0);
        unsafe
        {
            gl.VertexAttribPointer(0, 3, VertexAttribPointerType.Float, false, (uint)sizeof(System.Numerics.Vector3), (void*)0);
        }

        gl.BindVertexArray(0);
        volume = MakeVolumeTexture();
        paper = MakePaperTexture();
        print = Sheet.Tile == null ? 0 : MakePrintTexture(Sheet.Tile);
    }

    public StageGeometry Geometry { get; }

    /// <summary>Bit mask of the layers of all parts. Cameras that show none of these layers don't see the stage at all.</summary>
    public uint Layers { get; }
    public LightVolume Light { get; }
    public PaperSheet Sheet { get; }

    private uint Upload<T>(BufferTargetARB target, ReadOnlySpan<T> data) where T : unmanaged
    {
        var buffer = gl.GenBuffer();
        gl.BindBuffer(target, buffer);
        gl.BufferData(target, data, BufferUsageARB.StaticDraw);
        return buffer;
    }

    private uint MakeVolumeTexture()
    {
        var id = gl.GenTexture();
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Volume);
        gl.BindTexture(TextureTarget.Texture3D, id);
        var (x, y, z) = Light.Size;
        gl.TexImage3D<byte>(TextureTarget.Texture3D, 0, InternalFormat.RG8, (uint)x, (uint)y, (uint)z, 0,
            PixelFormat.RG, PixelType.UnsignedByte, Light.Data);
        gl.SampleSmoothly(TextureTarget.Texture3D, GLEnum.ClampToEdge);
        return id;
    }

    private uint MakePaperTexture()
    {
        var id = gl.GenTexture();
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Paper);
        gl.BindTexture(TextureTarget.Texture2D, id);
        var size = (uint)Sheet.Texels;
        gl.TexImage2D<byte>(TextureTarget.Texture2D, 0, InternalFormat.RG8, size, size, 0,
            PixelFormat.RG, PixelType.UnsignedByte, Sheet.Data);
        gl.SampleSmoothly(TextureTarget.Texture2D, GLEnum.Repeat);
        return id;
    }

    private uint MakePrintTexture(byte[] tile)
    {
        var id = gl.GenTexture();
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Print);
        gl.BindTexture(TextureTarget.Texture2D, id);
        gl.TexImage2D<byte>(TextureTarget.Texture2D, 0, InternalFormat.R8, PaperSheet.TileTexels, PaperSheet.TileTexels, 0,
            PixelFormat.Red, PixelType.UnsignedByte, tile);
        gl.SampleSmoothly(TextureTarget.Texture2D, GLEnum.Repeat);
        return id;
    }

    public void BindTextures()
    {
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Volume);
        gl.BindTexture(TextureTarget.Texture3D, volume);
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Paper);
        gl.BindTexture(TextureTarget.Texture2D, paper);
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Print);
        gl.BindTexture(TextureTarget.Texture2D, print);
    }

    public void Bind() => gl.BindVertexArray(array);

    /// <summary>Draws a range of the index buffer. Large ranges take several calls; see <see cref="DrawCalls.MaxIndices"/>.</summary>
    public unsafe void Draw(int start, int count)
    {
        for (var end = start + count; start < end; start += DrawCalls.MaxIndices)
        {
            var portion = Math.Min(end - start, DrawCalls.MaxIndices);
            DrawCalls.WaitForQueue(gl, portion);
            gl.DrawElements(PrimitiveType.Triangles, (uint)portion, DrawElementsType.UnsignedInt, (void*)(start * sizeof(int)));
        }
    }

    /// <summary>Draws triangles from a list of vertex indices, instead of those in the index buffer.</summary>
    public void Draw(List<int> vertexIndices)
    {
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, streamedIndices);
        gl.BufferData<int>(BufferTargetARB.ElementArrayBuffer, CollectionsMarshal.AsSpan(vertexIndices), BufferUsageARB.StreamDraw);
        Draw(0, vertexIndices.Count);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, indices);
    }

    /// <summary>Draws the parts that reach into a shadow map. Parts that lie close together in the buffer share a draw call.</summary>
    public void DrawCasters(in Frustum map)
    {
        gl.BindVertexArray(casterArray);
        overdraw.Begin(map);
        var (start, end) = (0, 0);
        foreach (var part in Geometry.Parts)
        {
            var run = part.CasterRun;
            if (run.Count == 0 || !map.Shows(part.Bounds)) continue;
            if (!overdraw.TryAdd(part.Bounds, part.Mesh, part.ToWorld)) continue;

            // To save draw calls, small invisible parts between two visible ones are drawn too. But once the overdraw limit has rejected a
            // part, it could be among them.
            var maxGap = overdraw.IsExceeded ? 0 : MaxGapToDraw;
            var canExtendDrawCall = run.Start >= end && run.Start <= end + maxGap;
            if (!canExtendDrawCall)
            {
                if (end > start) Draw(start, end - start);
                start = run.Start;
            }

            end = run.Start + run.Count;
        }

        if (end > start) Draw(start, end - start);
    }

    /// <summary>Removes a part by setting its indices to 0: triangles with three equal corners aren't drawn.</summary>
    public void Remove(StagePart part)
    {
        gl.BindVertexArray(array);
        foreach (var run in part.Runs) ClearIndices(run, Geometry.Indices);
        part.Runs.Clear();
        part.PlainRun = default;
        gl.BindVertexArray(casterArray);
        ClearIndices(part.CasterRun, Geometry.CasterIndices);
        part.CasterRun = default;
        gl.BindVertexArray(0);
    }

    /// <summary>Sets indices to 0, both in the bound index buffer and in the list from which it was filled.</summary>
    private void ClearIndices((int Start, int Count) run, List<int> source)
    {
        if (run.Count == 0) return;
        if (zeros.Length < run.Count) zeros = new int[run.Count * 2];
        gl.BufferSubData<int>(BufferTargetARB.ElementArrayBuffer, run.Start * sizeof(int), zeros.AsSpan(0, run.Count));
        CollectionsMarshal.AsSpan(source).Slice(run.Start, run.Count).Clear();
    }

    public void Dispose()
    {
        gl.DeleteVertexArray(array);
        gl.DeleteVertexArray(casterArray);
        foreach (var buffer in (ReadOnlySpan<uint>)[vertices, indices, streamedIndices, casterVertices, casterIndices])
            gl.DeleteBuffer(buffer);
        gl.DeleteTexture(volume);
        gl.DeleteTexture(paper);
        gl.DeleteTexture(print);
    }
}
