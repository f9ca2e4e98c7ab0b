using Rollendra.Engine.Maths;
using Silk.NET.OpenGL;
using Vector2 = System.Numerics.Vector2;

namespace Rollendra.Engine.Graphics;

/// <summary>Applies a camera's filters to a rectangle of a picture that is already drawn.</summary>
internal sealed class FilterPass(GL gl, ShaderLibrary shaders, uint emptyArray) : IDisposable
{
    /// <summary>How far the blur shader reaches from a pixel, in steps from one sample to the next.</summary>
    private const int StepsInBlur = 3;

    /// <summary>The most by which the picture is shrunk for blurring, and the smallest side it may then have, in pixels.</summary>
    private const int MaxShrinkage = 16;
    private const int MinSide = 8;

    /// <summary>What the filtered rectangle shows before the filter.</summary>
    private DrawTarget? copy;

    /// <summary>While a picture is blurred: a small copy of it, and the same blurred in one direction only.</summary>
    private DrawTarget? shrunk, halfBlurred;
    private uint framebuffer;
    private (int Left, int Bottom, int Width, int Height) filtered;

    /// <summary>Applies a camera's filter to what was drawn in its part of a framebuffer.</summary>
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

    /// <summary>Takes some of the colours out of the picture, and tints it.</summary>
    /// <param name="grey">From 0 for all colour to 1 for none.</param>
    /// <param name="tint">Multiplies the colours.</param>
    /// <param name="lift">Is added to the colours.</param>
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

    /// <summary>Blurs the whole picture.</summary>
    /// <param name="radius">As a fraction of the height.</param>
    public void Blur(float radius)
    {
        if (radius <= 0) return;
        CopyPicture();
        var program = shaders.Get("blur");
        program.Use();

        // On a small copy, a few steps are enough for a wide blur.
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

        // Blurs once more while enlarging, so that the small copy's pixels don't show.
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

    /// <summary>Makes a target of a certain size, unless it exists already.</summary>
    private void MakeTarget(ref DrawTarget? target, int width, int height)
    {
        if (target != null && target.Width == width && target.Height == height) return;
        target?.Dispose();
        target = new DrawTarget(gl, width, height, withDepth: false);
    }

    private void Draw(DrawTarget source, DrawTarget target) => Draw(source, target.Framebuffer, (0, 0, target.Width, target.Height));

    /// <summary>Draws a picture into a rectangle of the target, with the shader that is in use.</summary>
    private void Draw(DrawTarget source, uint target, (int Left, int Bottom, int Width, int Height) pixels)
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, target);
        gl.Viewport(pixels.Left, pixels.Bottom, (uint)pixels.Width, (uint)pixels.Height);
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Main);
        gl.BindTexture(TextureTarget.Texture2D, source.Color);
        DrawCalls.Count++;

        // One triangle, which the shader makes large enough to cover the rectangle.
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
    }

    public void Dispose()
    {
        copy?.Dispose();
        shrunk?.Dispose();
        halfBlurred?.Dispose();
    }
}
