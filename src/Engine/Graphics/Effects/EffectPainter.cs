using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws particles, trails and lines after everything else: first the things themselves, then their glow.</summary>
internal sealed class EffectPainter : IDisposable
{
    /// <summary>How much of an effect's light spreads as bloom. In the window's picture, alpha says how much a pixel glows.</summary>
    private const float BloomFraction = 0.35f;
    private readonly GL gl;
    private readonly ShaderLibrary shaders;
    private readonly TextureStore textures;
    private readonly uint array, vertices;
    private readonly EffectBatch batch = new();
    private readonly List<(EffectRenderer Renderer, float Depth)> order = [];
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

        // The fields of EffectVertex: position, corner, colour and shape.
        var offset = 0;
        foreach (var (location, numbers) in ((uint, int)[])[(0, 3), (1, 2), (2, 4), (3, 1)])
        {
            gl.EnableVertexAttribArray(location);
            gl.VertexAttribPointer(location, numbers, VertexAttribPointerType.Float, false, EffectVertex.Size, (void*)offset);
            offset += numbers * sizeof(float);
        }
    }

    /// <summary>Finds the effects that a view shows.</summary>
    /// <returns>An empty batch, to which more can be added before these effects are drawn.</returns>
    public EffectBatch Collect(CameraView view)
    {
        batch.Begin(view);
        order.Clear();
        foreach (var renderer in VisibleWorld.Effects)
        {
            var isOnSeenLayer = (view.Mask & 1u << renderer.SceneObject.Layer) != 0;
            if (!isOnSeenLayer) continue;
            var bounds = renderer.Bounds;
            if ((view.Camera.NeverCull || view.Frustum.Shows(bounds)) && view.Overdraw.TryAdd(bounds))
                order.Add((renderer, System.Numerics.Vector3.Dot((System.Numerics.Vector3)bounds.center - view.Eye, view.Forward)));
        }

        // The farthest first.
        order.Sort(static (a, b) => b.Depth.CompareTo(a.Depth));
        return batch;
    }

    /// <summary>Draws all effects that the view shows.</summary>
    public void Draw(bool intoTexture)
    {
        foreach (var (renderer, _) in order)
        {
            var material = renderer.DrawnMaterials.Length > 0 ? renderer.DrawnMaterials[0] : null;
            batch.UseTexture(material?.MainTexture);
            renderer.Write(batch);
        }

        // Draws an invisible disc once in the window, because the driver needs time to prepare for the very first effect: better now,
        // behind the loading screen, than when a marble begins to roll.
        if (!isPrepared) batch.AddDisc(System.Numerics.Vector3.Zero, 0, 0, Maths.Color.White, EffectShape.SoftDisc, glow: 1);
        if (!intoTexture) isPrepared = true;
        if (batch.Covering.Count == 0) return;
        gl.Enable(EnableCap.Blend);
        gl.DepthMask(false);
        gl.Disable(EnableCap.CullFace);
        gl.BindVertexArray(array);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
        gl.BlendColor(0, 0, 0, BloomFraction);
        DrawCovering(intoTexture);
        if (batch.Glowing.Count > 0) DrawGlowing(intoTexture);
        gl.Enable(EnableCap.CullFace);
        gl.DepthMask(true);
        gl.Disable(EnableCap.Blend);
    }

    private void DrawCovering(bool intoTexture)
    {
        gl.BufferData<EffectVertex>(BufferTargetARB.ArrayBuffer, CollectionsMarshal.AsSpan(batch.Covering), BufferUsageARB.StreamDraw);
        GlState.Blend(gl, BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha, intoTexture);

        // What comes before the first run has no texture.
        DrawRun(null, 0, StartOfRun(0));
        for (var i = 0; i < batch.Runs.Count; i++) DrawRun(batch.Runs[i].Texture, StartOfRun(i), StartOfRun(i + 1));
    }

    /// <summary>The index at which a run starts. After the last run, that is the end of the batch.</summary>
    private int StartOfRun(int run) => run < batch.Runs.Count ? batch.Runs[run].Start : batch.Covering.Count;

    private void DrawRun(Texture? texture, int start, int end)
    {
        var count = end - start;
        if (count == 0) return;
        shaders.Get("effect", texture is null ? "" : "TEXTURE").Use();
        if (texture is not null) textures.Bind(TextureUnits.Main, texture);
        DrawCalls.WaitForRoom(gl, count);
        gl.DrawArrays(PrimitiveType.Triangles, start, (uint)count);
    }

    private void DrawGlowing(bool intoTexture)
    {
        gl.BufferData<EffectVertex>(BufferTargetARB.ArrayBuffer, CollectionsMarshal.AsSpan(batch.Glowing), BufferUsageARB.StreamDraw);

        // Adds the light to what is already there. In the window's picture, a part of it (BloomFraction) also makes the pixels glow.
        var sourceAlpha = intoTexture ? BlendingFactor.Zero : BlendingFactor.ConstantAlpha;
        gl.BlendFuncSeparate(BlendingFactor.One, BlendingFactor.One, sourceAlpha, BlendingFactor.One);
        shaders.Get("effect").Use();
        DrawCalls.WaitForRoom(gl, batch.Glowing.Count);
        gl.DrawArrays(PrimitiveType.Triangles, 0, (uint)batch.Glowing.Count);
    }

    public void Dispose()
    {
        gl.DeleteVertexArray(array);
        gl.DeleteBuffer(vertices);
    }
}
