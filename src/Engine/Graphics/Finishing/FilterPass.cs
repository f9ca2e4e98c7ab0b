using Rollendra.Engine.Maths;
using Silk.NET.OpenGL;
using Vector2 = System.Numerics.Vector2;

namespace Rollendra.Engine.Graphics;

/// <summary>Applies post-processing filters to a camera's finished picture.</summary>
internal sealed class FilterPass(GL gl, ShaderLibrary shaders, uint emptyArray) : IDisposable
{
    /// <summary>The radius of the blur shader, in steps from one sample to the next.</summary>
    private const int StepsInBlur = 3;

    /// <summary>For blurring, the picture is shrunk by up to this factor.</summary>
    private const int MaxShrinkage = 16;

    /// <summary>The minimum width and height of the shrunk picture, in pixels.</summary>
    private const int MinSide = 8;

    /// <summary>The picture before the filter.</summary>
    private DrawTarget? copy;

    /// <summary>The small picture that is blurred, and its copy with only the horizontal blur.</summary>
    private DrawTarget? shrunk, halfBlurred;
    private uint framebuffer;
    private (int Left, int Bottom, int Width, int Height) filtered;

    /// <summary>Applies a filter to a rectangle of a framebuffer.</summary>
    public void Run(CameraFilter filter, uint target, (int Left, int Bottom, int Width, int Height) pixels)
    {
        framebuffer = target;
        filtered = pixels;
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.CullFace);
        gl.Disable(EnableCap.Blend);
        gl.Disable(EnableCap.ScissorTest);
        gl.DepthMask(false);
        gl.BindSampler(TextureUnits.Main, 0);
        gl.BindVertexArray(emptyArray);
        filter.Apply(this);
        gl.DepthMask(true);
        gl.Enable(EnableCap.CullFace);
        gl.Enable(EnableCap.DepthTest);
    }

    /// <summary>Desaturates and tints the picture.</summary>
    /// <param name="grey">From 0 (full colour) to 1 (grey).</param>
    /// <param name="tint">Is multiplied with the picture's colours.</param>
    /// <param name="lift">Is added to the picture's colours.</param>
    public void Recolor(float grey, Color tint, Color lift = default)
    {
        CopyPicture();
        var program = shaders.Get("grey");
        program.Use();
        program.Set("amount", grey);
        program.Set("tint", new System.Numerics.Vector3(tint.r, tint.g, tint.b));
        program.Set("lift", new System.Numerics.Vector3(lift.r, lift.g, lift.b));
        Draw(copy!, framebuffer, filtered);
    }

    /// <summary>Blurs the picture.</summary>
    /// <param name="radius">As a fraction of the picture's height.</param>
    public void Blur(float radius)
    {
        if (radius <= 0) return;
        CopyPicture();
        var program = shaders.Get("blur");
        program.Use();

        // In a shrunk copy, a few samples are enough for a wide blur.
        var radiusInPixels = radius * filtered.Height;
        var shrinking = Math.Clamp((int)(radiusInPixels / StepsInBlur), 1, MaxShrinkage);
        var width = Math.Max(filtered.Width / shrinking, MinSide);
        var height = Math.Max(filtered.Height / shrinking, MinSide);
        MakeTarget(ref shrunk, width, height);
        MakeTarget(ref halfBlurred, width, height);
        program.Set("spacing", Vector2.Zero);
        Draw(copy!, shrunk!);

        // The shader blurs in one direction at a time. A second round makes the blur wider and smoother.
        var step = MathF.Max(radiusInPixels / shrinking / StepsInBlur, 0.5f);
        for (var round = 0; round < 2; round++)
        {
            program.Set("spacing", new Vector2(step / width, 0));
            Draw(shrunk!, halfBlurred!);
            program.Set("spacing", new Vector2(0, step / height));
            Draw(halfBlurred!, shrunk!);
        }

        // Blurs once more while enlarging the copy, so that its pixels don't show.
        program.Set("spacing", new Vector2(0.5f / width, 0.5f / height));
        Draw(shrunk!, framebuffer, filtered);
    }

    private void CopyPicture()
    {
        MakeTarget(ref copy, filtered.Width, filtered.Height);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Main);
        gl.BindTexture(TextureTarget.Texture2D, copy!.Color);
        gl.CopyTexSubImage2D(TextureTarget.Texture2D, 0, 0, 0,
            filtered.Left, filtered.Bottom, (uint)filtered.Width, (uint)filtered.Height);
    }

    /// <summary>Creates the target, or replaces it if it has another size.</summary>
    private void MakeTarget(ref DrawTarget? target, int width, int height)
    {
        if (target != null && target.Width == width && target.Height == height) return;
        target?.Dispose();
        target = new DrawTarget(gl, width, height, withDepth: false);
    }

    private void Draw(DrawTarget source, DrawTarget target) => Draw(source, target.Framebuffer, (0, 0, target.Width, target.Height));

    /// <summary>Draws a picture into a rectangle of a framebuffer with the active shader.</summary>
    private void Draw(DrawTarget source, uint target, (int Left, int Bottom, int Width, int Height) pixels)
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, target);
        gl.Viewport(pixels.Left, pixels.Bottom, (uint)pixels.Width, (uint)pixels.Height);
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Main);
        gl.BindTexture(TextureTarget.Texture2D, source.Color);
        DrawCalls.Count++;

        // The shader computes the corners of a single triangle that covers the whole rectangle.
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
    }

    public void Dispose()
    {
        copy?.Dispose();
        shrunk?.Dispose();
        halfBlurred?.Dispose();
    }
}
