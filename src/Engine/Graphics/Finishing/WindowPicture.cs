using Rollendra.Engine.App;
using Silk.NET.OpenGL;
using Vector2 = System.Numerics.Vector2;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// The render target for all cameras of the window. At low quality it is the window itself. Otherwise it is a texture, which is then drawn
/// into the window with smooth edges (anti-aliasing) and, at high quality, a glow (bloom).
/// </summary>
internal sealed class WindowPicture(GL gl, ShaderLibrary shaders, uint emptyArray) : IDisposable
{
    /// <summary>The strength of the glow if <see cref="Bloom.Intensity"/> is 1.</summary>
    private const float GlowStrength = 2 * 0.6f;

    /// <summary>The default of <see cref="Bloom.Spread"/>.</summary>
    private const float DefaultSpread = 2.5f;

    /// <summary>The maximum distance between the samples of the glow's blur, in pixels of <see cref="glow"/>.</summary>
    private const float MaxStep = 16;

    /// <summary>Samples closer to each other than this, in pixels of <see cref="glow"/>, don't make the blur any smoother.</summary>
    private const float NegligibleStep = 0.75f;

    /// <summary>The number of samples in each pixel of <see cref="sampled"/>.</summary>
    private const int Samples = 4;

    private DrawTarget? picture;

    /// <summary>At high quality, the cameras draw into this target. It is then shrunk to the picture, which makes edges smooth.</summary>
    private DrawTarget? sampled;

    /// <summary>The glowing parts of the picture at 1/4 of its size.</summary>
    private DrawTarget? sharpGlow;

    /// <summary>The blurred glow at 1/8 of the picture's size, and its copy with only the horizontal blur.</summary>
    private DrawTarget? glow, halfBlurred;

    public uint Framebuffer { get; private set; }

    /// <summary>Prepares and clears the render target for the cameras.</summary>
    /// <param name="isFiltered">Whether a <see cref="CameraFilter"/> changes the picture. It can't read a target with several samples.</param>
    public void Begin(QualityLevel quality, bool isFiltered)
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

        if (quality != QualityLevel.High)
        {
            sampled?.Dispose();
            sampled = null;
        }
        else if (!isFiltered)
        {
            sampled ??= new DrawTarget(gl, Screen.Width, Screen.Height, samples: Samples);
        }

        // Framebuffer 0 is the window itself.
        Framebuffer = (isFiltered ? picture : sampled ?? picture)?.Framebuffer ?? 0;
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, Framebuffer);
        GlState.Reset(gl);
        gl.ClearColor(0, 0, 0, 0);
        gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit | ClearBufferMask.StencilBufferBit);
    }

    /// <summary>Draws the picture into the window, with smooth edges and, at high quality, a glow.</summary>
    public void Finish(QualityLevel quality, List<Camera> cameras)
    {
        // At low quality, the cameras have already drawn into the window.
        if (picture == null) return;
        if (Framebuffer != picture.Framebuffer) Shrink();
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

        // The shader reads the glow as "emissionTexture".
        if (glows) Bind(TextureUnits.Emission, glow!.Color);
        Draw(0, Screen.Width, Screen.Height, picture.Color);
        gl.DepthMask(true);

        // Lets the graphics card start while the user interface is still being prepared.
        gl.Flush();
    }

    /// <summary>Copies <see cref="sampled"/> into the picture. Each pixel becomes the mean of its samples.</summary>
    private void Shrink()
    {
        gl.Disable(EnableCap.ScissorTest);
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, Framebuffer);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, picture!.Framebuffer);
        gl.BlitFramebuffer(0, 0, picture.Width, picture.Height, 0, 0, picture.Width, picture.Height,
            ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
        Framebuffer = picture.Framebuffer;
    }

    /// <summary>Draws the glowing parts of the picture into <see cref="glow"/>, and blurs them.</summary>
    private void DrawGlow(List<Camera> cameras)
    {
        var width = Math.Max(Screen.Width / 8, 1);
        var height = Math.Max(Screen.Height / 8, 1);
        if (sharpGlow == null)
        {
            sharpGlow = new DrawTarget(gl, Math.Max(Screen.Width / 4, 1), Math.Max(Screen.Height / 4, 1), withDepth: false);
            glow = new DrawTarget(gl, width, height, withDepth: false);
            halfBlurred = new DrawTarget(gl, width, height, withDepth: false);
        }

        var (spread, _, threshold) = FindBloom(cameras);
        var program = shaders.Get("glow");
        program.Use();
        program.Set("pixel", new Vector2(1f / Screen.Width, 1f / Screen.Height));

        // Pixels brighter than this glow even without a glow in their alpha channel; see Bloom.Threshold. No pixel is brighter than 1, so 2
        // disables this.
        program.Set("threshold", threshold >= 0.5f ? 2 : 0.5f + threshold);
        Draw(sharpGlow.Framebuffer, sharpGlow.Width, sharpGlow.Height, picture!.Color);

        // Without spacing between its samples, the blur shader only copies the picture, here at half the size.
        program = shaders.Get("blur");
        program.Use();
        program.Set("spacing", Vector2.Zero);
        Draw(glow!.Framebuffer, width, height, sharpGlow.Color);

        // Samples far apart would show each object several times side by side, so the blur is repeated with smaller and smaller steps.
        var step = Math.Clamp(spread / DefaultSpread, 0, MaxStep);
        do
        {
            program.Set("spacing", new Vector2(step / width, 0));
            Draw(halfBlurred!.Framebuffer, width, height, glow.Color);
            program.Set("spacing", new Vector2(0, step / height));
            Draw(glow.Framebuffer, width, height, halfBlurred.Color);
            step /= 2;
        }
        while (step > NegligibleStep);
    }

    /// <summary>Returns the settings for the whole window. They come from the first camera that has any, since all have the same.</summary>
    private static (float Spread, float Intensity, float Threshold) FindBloom(List<Camera> cameras)
    {
        foreach (var camera in cameras)
            if (camera.GetComponent<Bloom>() is { Running: true } bloom) return (bloom.Spread, bloom.Intensity, bloom.Threshold);
        return (DefaultSpread, 0.5f, 0.5f);
    }

    /// <summary>Draws a texture over a whole framebuffer with the active shader.</summary>
    private void Draw(uint target, int width, int height, uint source)
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, target);
        gl.Viewport(0, 0, (uint)width, (uint)height);
        Bind(TextureUnits.Main, source);
        DrawCalls.Count++;

        // The shader computes the corners of a single triangle that covers the whole target.
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
    }

    private void Bind(int unit, uint texture)
    {
        gl.ActiveTexture(TextureUnit.Texture0 + unit);
        gl.BindTexture(TextureTarget.Texture2D, texture);
    }

    private void Release()
    {
        foreach (var target in (DrawTarget?[])[picture, sampled, sharpGlow, glow, halfBlurred]) target?.Dispose();
        picture = sampled = sharpGlow = glow = halfBlurred = null;
    }

    public void Dispose() => Release();
}
