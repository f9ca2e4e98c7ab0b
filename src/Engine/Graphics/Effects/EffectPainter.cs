using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws particles, trails and lines after all other objects: first with normal blending, then their glow.</summary>
internal sealed class EffectPainter : IDisposable
{
    /// <summary>The window's picture stores its glow in the alpha channel. Effects add this fraction of their alpha.</summary>
    private const float BloomFraction = 0.35f;
    private readonly GL gl;
    private readonly ShaderLibrary shaders;
    private readonly TextureStore textures;
    private readonly uint array, vertices;
    private readonly EffectBatch batch = new();

    /// <summary>The visible effects, back to front.</summary>
    private readonly List<(EffectRenderer Renderer, float Depth)> visible = [];
    private bool isPrepared;

    public unsafe EffectPainter(GL gl, ShaderLibrary shaders, TextureStore textures)
    {
        this.gl = gl;
        this.shaders = shaders;
        this.textures = textures;
        array = gl.GenVertexArray();
        vertices = gl.GenBuffer();
        gl.BindVertexArray(array);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);

        // The number of floats in each field of EffectVertex: position, corner, colour and shape.
        ReadOnlySpan<int> fieldSizes = [3, 2, 4, 1];
        var offset = 0;
        for (var i = 0; i < fieldSizes.Length; i++)
        {
            gl.EnableVertexAttribArray((uint)i);
            gl.VertexAttribPointer((uint)i, fieldSizes[i], VertexAttribPointerType.Float, false, EffectVertex.Size, (void*)offset);
            offset += fieldSizes[i] * sizeof(float);
        }
    }

    /// <summary>Finds the visible effects, which <see cref="Draw"/> then adds to the batch.</summary>
    /// <returns>The batch, which is still empty. Rectangles that the caller adds are drawn before the effects.</returns>
    public EffectBatch Collect(CameraView view)
    {
        batch.Begin(view);
        visible.Clear();
        foreach (var renderer in VisibleWorld.Effects)
        {
            var isOnSeenLayer = (view.Mask & 1u << renderer.SceneObject.Layer) != 0;
            if (!isOnSeenLayer) continue;
            var bounds = renderer.Bounds;
            if ((view.Camera.NeverCull || view.Frustum.Shows(bounds)) && view.Overdraw.TryAdd(bounds))
                visible.Add((renderer, System.Numerics.Vector3.Dot((System.Numerics.Vector3)bounds.center - view.Eye, view.Forward)));
        }

        visible.Sort(static (a, b) => b.Depth.CompareTo(a.Depth));
        return batch;
    }

    /// <summary>Draws the effects found by <see cref="Collect"/>.</summary>
    public void Draw(bool intoTexture)
    {
        foreach (var (renderer, _) in visible)
        {
            var material = renderer.DrawnMaterials.Length > 0 ? renderer.DrawnMaterials[0] : null;
            batch.UseTexture(material?.MainTexture);
            renderer.Write(batch);
        }

        // The driver needs time to prepare for the very first effect. An invisible disc moves this delay from the first rolling marble to
        // the loading screen. Effects in textures don't prepare the driver for the window, because they are blended differently.
        if (!isPrepared)
            batch.AddDisc(System.Numerics.Vector3.Zero, radius: 0, angle: 0, Maths.Color.White, EffectShape.SoftDisc, glow: 1);
        if (!intoTexture) isPrepared = true;

        // Glowing rectangles are in both lists, so this one is empty only if there is nothing to draw.
        if (batch.Vertices.Count == 0) return;
        gl.Enable(EnableCap.Blend);
        gl.DepthMask(false);
        gl.Disable(EnableCap.CullFace);
        gl.BindVertexArray(array);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
        DrawRectangles(intoTexture);
        if (batch.GlowVertices.Count > 0) DrawGlow(intoTexture);
        gl.Enable(EnableCap.CullFace);
        gl.DepthMask(true);
        gl.Disable(EnableCap.Blend);
    }

    private void DrawRectangles(bool intoTexture)
    {
        gl.BufferData<EffectVertex>(BufferTargetARB.ArrayBuffer, CollectionsMarshal.AsSpan(batch.Vertices), BufferUsageARB.StreamDraw);
        GlState.Blend(gl, BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha, intoTexture);

        // The vertices before the first run have no texture.
        DrawRun(null, 0, StartOfRun(0));
        for (var i = 0; i < batch.Runs.Count; i++) DrawRun(batch.Runs[i].Texture, StartOfRun(i), StartOfRun(i + 1));
    }

    /// <summary>Returns the index of a run's first vertex. After the last run, returns the end of the list.</summary>
    private int StartOfRun(int run) => run < batch.Runs.Count ? batch.Runs[run].Start : batch.Vertices.Count;

    private void DrawRun(Texture? texture, int start, int end)
    {
        var count = end - start;
        if (count == 0) return;
        shaders.Get("effect", texture is null ? "" : "TEXTURE").Use();
        if (texture is not null) textures.Bind(TextureUnits.Main, texture);
        DrawCalls.WaitForQueue(gl, count);
        gl.DrawArrays(PrimitiveType.Triangles, start, (uint)count);
    }

    private void DrawGlow(bool intoTexture)
    {
        gl.BufferData<EffectVertex>(BufferTargetARB.ArrayBuffer, CollectionsMarshal.AsSpan(batch.GlowVertices), BufferUsageARB.StreamDraw);

        // Additive blending for the colour. In the window's picture, alpha is how much a pixel glows, and is increased by BloomFraction of
        // the effect's alpha.
        gl.BlendColor(0, 0, 0, BloomFraction);
        var sourceAlpha = intoTexture ? BlendingFactor.Zero : BlendingFactor.ConstantAlpha;
        gl.BlendFuncSeparate(BlendingFactor.One, BlendingFactor.One, sourceAlpha, BlendingFactor.One);
        shaders.Get("effect").Use();
        DrawCalls.WaitForQueue(gl, batch.GlowVertices.Count);
        gl.DrawArrays(PrimitiveType.Triangles, 0, (uint)batch.GlowVertices.Count);
    }

    public void Dispose()
    {
        gl.DeleteVertexArray(array);
        gl.DeleteBuffer(vertices);
    }
}
