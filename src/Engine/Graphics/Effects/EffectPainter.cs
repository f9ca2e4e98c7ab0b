using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws particles, trails and lines after everything else: first the things themselves, then their glow.</summary>
internal sealed class EffectPainter : IDisposable
{
    private const float GlowShare = 0.35f;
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
        var offset = 0;
        foreach (var (place, size) in ((uint, int)[])[(0, 3), (1, 2), (2, 4), (3, 1)])
        {
            gl.EnableVertexAttribArray(place);
            gl.VertexAttribPointer(place, size, VertexAttribPointerType.Float, false, EffectVertex.Size, (void*)offset);
            offset += size * 4;
        }
    }

    public EffectBatch Collect(CameraView view)
    {
        batch.Begin(view);
        order.Clear();
        foreach (var renderer in VisibleWorld.Effects)
        {
            if ((view.Mask & 1u << renderer.SceneObject.Layer) == 0) continue;
            var bounds = renderer.Bounds;
            if ((view.Camera.NeverCull || view.Frustum.Shows(bounds)) && view.Overdraw.TryAdd(bounds))
                order.Add((renderer, System.Numerics.Vector3.Dot((System.Numerics.Vector3)bounds.center - view.Eye, view.Forward)));
        }

        order.Sort(static (a, b) => b.Depth.CompareTo(a.Depth));
        return batch;
    }

    public void Draw(bool intoTexture)
    {
        foreach (var (renderer, _) in order)
        {
            batch.UseTexture(renderer.DrawnMaterials.Length > 0 ? renderer.DrawnMaterials[0]?.MainTexture : null);
            renderer.Write(batch);
        }

        // Draws an invisible disc once, because the driver needs time to prepare for the very first effect: better now, behind the loading
        // screen, than when a marble begins to roll.
        if (!isPrepared) batch.AddDisc(System.Numerics.Vector3.Zero, 0, 0, Maths.Color.White, EffectShape.SoftDisc, glow: 1);
        isPrepared |= !intoTexture;
        if (batch.Covering.Count == 0) return;
        gl.Enable(EnableCap.Blend);
        gl.DepthMask(false);
        gl.Disable(EnableCap.CullFace);
        gl.BindVertexArray(array);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
        gl.BlendColor(0, 0, 0, GlowShare);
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
        if (batch.Runs.Count == 0 || batch.Runs[0].Start > 0)
            DrawRun(null, 0, batch.Runs.Count > 0 ? batch.Runs[0].Start : batch.Covering.Count);
        for (var i = 0; i < batch.Runs.Count; i++)
        {
            var (texture, start) = batch.Runs[i];
            DrawRun(texture, start, (i + 1 < batch.Runs.Count ? batch.Runs[i + 1].Start : batch.Covering.Count) - start);
        }
    }

    private void DrawRun(Texture? texture, int start, int count)
    {
        if (count == 0) return;
        shaders.Get("effect", texture is null ? "" : "TEXTURE").Use();
        if (texture is not null) textures.Bind(TextureUnits.Main, texture);
        DrawCalls.Announce(gl, count);
        gl.DrawArrays(PrimitiveType.Triangles, start, (uint)count);
    }

    private void DrawGlowing(bool intoTexture)
    {
        gl.BufferData<EffectVertex>(BufferTargetARB.ArrayBuffer, CollectionsMarshal.AsSpan(batch.Glowing), BufferUsageARB.StreamDraw);
        gl.BlendFuncSeparate(BlendingFactor.One, BlendingFactor.One,
            intoTexture ? BlendingFactor.Zero : BlendingFactor.ConstantAlpha, BlendingFactor.One);
        shaders.Get("effect").Use();
        DrawCalls.Announce(gl, batch.Glowing.Count);
        gl.DrawArrays(PrimitiveType.Triangles, 0, (uint)batch.Glowing.Count);
    }

    public void Dispose()
    {
        gl.DeleteVertexArray(array);
        gl.DeleteBuffer(vertices);
    }
}
