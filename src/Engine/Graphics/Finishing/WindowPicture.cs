using Rollendra.Engine.App;
using Silk.NET.OpenGL;
using Vector2 = System.Numerics.Vector2;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// What all cameras of the window draw into. At low quality this is the window itself. Otherwise it is a texture that is then drawn into
/// the window with smoothed edges and, at high quality, a glow.
/// </summary>
internal sealed class WindowPicture(GL gl, ShaderLibrary shaders, uint emptyArray) : IDisposable
{
    /// <summary>How strongly the glow is added to the picture if <see cref="Bloom.Intensity"/> is 1.</summary>
    private const float GlowStrength = 2 * 0.6f;

    /// <summary>The default of <see cref="Bloom.Spread"/>.</summary>
    private const float DefaultSpread = 2.5f;

    /// <summary>In pixels of the small pictures: the widest step of the blur, and one that is too narrow to make a difference.</summary>
    private const float MaxStep = 16;
    private const float NegligibleStep = 0.75f;

    private DrawTarget? picture;

    /// <summary>The glowing parts of the picture, at a quarter and at an eighth of its size.</summary>
    private DrawTarget? quarter, eighth;

    /// <summary>While the glow is blurred: what is already blurred sideways.</summary>
    private DrawTarget? halfBlurred;

    public uint Framebuffer { get; private set; }

    /// <summary>Clears the picture into which the cameras will draw. At low quality, that is the window itself.</summary>
    public void Begin(QualityLevel quality)
    {
        if (quality == QualityLevel.Low)
        {
            Release();
        }
        else if (picture == null || picture.Width != Screen.Width || picture.Height != Screen.Height)
        {
            Release();
            picture = new DrawTarget(gl, Screen.Width, Screen.Height);
        }

        // Framebuffer 0 is the window itself.
        Framebuffer = picture?.Framebuffer ?? 0;
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, Framebuffer);
        GlState.Reset(gl);
        gl.ClearColor(0, 0, 0, 0);
        gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit | ClearBufferMask.StencilBufferBit);
    }

    /// <summary>Draws the picture into the window, with smooth edges and, at high quality, with a glow.</summary>
    public void Finish(QualityLevel quality, List<Camera> cameras)
    {
        // At low quality, everything is already in the window.
        if (picture == null) return;
        GlState.Reset(gl);
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.CullFace);
        gl.DepthMask(false);
        gl.BindVertexArray(emptyArray);
        var glows = quality == QualityLevel.High;
        if (glows) DrawGlow(cameras);

        var program = shaders.Get("final", glows ? "SMOOTH BLOOM" : "SMOOTH");
        program.Use();
        program.Set("pixelSize", new Vector2(1f / Screen.Width, 1f / Screen.Height));
        program.Set("intensity", GlowStrength * FindBloom(cameras).Intensity);
        if (glows) Bind(TextureUnits.Emission, eighth!.Color);
        Draw(0, Screen.Width, Screen.Height, picture.Color);
        gl.DepthMask(true);

        // The graphics card starts now, while the interface is still being prepared.
        gl.Flush();
    }

    /// <summary>Draws the glowing parts into <see cref="eighth"/>, and blurs them there.</summary>
    private void DrawGlow(List<Camera> cameras)
    {
        var width = Math.Max(Screen.Width / 8, 1);
        var height = Math.Max(Screen.Height / 8, 1);
        if (quarter == null)
        {
            quarter = new DrawTarget(gl, Math.Max(Screen.Width / 4, 1), Math.Max(Screen.Height / 4, 1), withDepth: false);
            eighth = new DrawTarget(gl, width, height, withDepth: false);
            halfBlurred = new DrawTarget(gl, width, height, withDepth: false);
        }

        var (spread, _, threshold) = FindBloom(cameras);
        var program = shaders.Get("glow");
        program.Use();
        program.Set("pixel", new Vector2(1f / Screen.Width, 1f / Screen.Height));

        // The brightness from which any surface glows. Nothing is as bright as 2.
        program.Set("threshold", threshold >= 0.5f ? 2 : 0.5f + threshold);
        Draw(quarter.Framebuffer, quarter.Width, quarter.Height, picture!.Color);

        program = shaders.Get("blur");
        program.Use();
        program.Set("spacing", Vector2.Zero);
        Draw(eighth!.Framebuffer, width, height, quarter.Color);

        // A wide blur step alone would show each thing several times, side by side, so narrower steps follow.
        var step = Math.Clamp(spread / DefaultSpread, 0, MaxStep);
        do
        {
            program.Set("spacing", new Vector2(step / width, 0));
            Draw(halfBlurred!.Framebuffer, width, height, eighth.Color);
            program.Set("spacing", new Vector2(0, step / height));
            Draw(eighth.Framebuffer, width, height, halfBlurred.Color);
            step /= 2;
        }
        while (step > NegligibleStep);
    }

    /// <summary>A level gives all its cameras the same bloom, so the first one that is found counts for the whole window.</summary>
    private static (float Spread, float Intensity, float Threshold) FindBloom(List<Camera> cameras)
    {
        foreach (var camera in cameras)
            if (camera.GetComponent<Bloom>() is { Running: true } bloom) return (bloom.Spread, bloom.Intensity, bloom.Threshold);
        return (DefaultSpread, 0.5f, 0.5f);
    }

    /// <summary>Draws one texture over a whole target, with the shader that is in use.</summary>
    private void Draw(uint target, int width, int height, uint source)
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, target);
        gl.Viewport(0, 0, (uint)width, (uint)height);
        Bind(TextureUnits.Main, source);
        DrawCalls.Count++;

        // One triangle, which the shader makes large enough to cover the target.
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
    }

    private void Bind(int unit, uint texture)
    {
        gl.ActiveTexture(TextureUnit.Texture0 + unit);
        gl.BindTexture(TextureTarget.Texture2D, texture);
    }

    private void Release()
    {
        foreach (var target in (DrawTarget?[])[picture, quarter, eighth, halfBlurred]) target?.Dispose();
        picture = quarter = eighth = halfBlurred = null;
    }

    public void Dispose() => Release();
}
