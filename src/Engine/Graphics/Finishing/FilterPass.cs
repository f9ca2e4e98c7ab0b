using Rollendra.Engine.Maths;
using Silk.NET.OpenGL;
using Vector2 = System.Numerics.Vector2;

namespace Rollendra.Engine.Graphics;

/// <summary>Applies a camera's filters to a rectangle of a picture that is already drawn.</summary>
internal sealed class FilterPass(GL gl, ShaderLibrary shaders, uint emptyArray) : IDisposable
{
    private const int Smallest = 8;
    private DrawTarget? copy, small, other;
    private uint framebuffer;
    private (int Left, int Bottom, int Width, int Height) area;

    public void Run(CameraFilter filter, uint target, (int Left, int Bottom, int Width, int Height) pixels)
    {
        framebuffer = target;
        area = pixels;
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

    public void Recolor(float grey, Color tint, Color lift = default)
    {
        Copy();
        var program = shaders.Get("grey");
        program.Use();
        program.Set("amount", grey);
        program.Set("tint", new System.Numerics.Vector3(tint.r, tint.g, tint.b));
        program.Set("lift", new System.Numerics.Vector3(lift.r, lift.g, lift.b));
        Fill(framebuffer, area, copy!);
    }

    /// <param name="radius">As a share of the height.</param>
    public void Blur(float radius)
    {
        if (radius <= 0) return;
        Copy();
        var program = shaders.Get("blur");
        program.Use();

        // On a small copy, a few steps are enough for a wide blur.
        var reach = radius * area.Height;
        var scale = Math.Clamp((int)(reach / 3), 1, 16);
        var width = Math.Max(area.Width / scale, Smallest);
        var height = Math.Max(area.Height / scale, Smallest);
        Fit(ref small, width, height);
        Fit(ref other, width, height);
        program.Set("way", Vector2.Zero);
        Fill(small!, copy!);
        var step = MathF.Max(reach / scale / 3, 0.5f);
        for (var i = 0; i < 2; i++)
        {
            program.Set("way", new Vector2(step / width, 0));
            Fill(other!, small!);
            program.Set("way", new Vector2(0, step / height));
            Fill(small!, other!);
        }

        program.Set("way", new Vector2(0.5f / width, 0.5f / height));
        Fill(framebuffer, area, small!);
    }

    private void Copy()
    {
        Fit(ref copy, area.Width, area.Height);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Main);
        gl.BindTexture(TextureTarget.Texture2D, copy!.Color);
        gl.CopyTexSubImage2D(TextureTarget.Texture2D, 0, 0, 0, area.Left, area.Bottom, (uint)area.Width, (uint)area.Height);
    }

    private void Fit(ref DrawTarget? target, int width, int height)
    {
        if (target != null && target.Width == width && target.Height == height) return;
        target?.Dispose();
        target = new DrawTarget(gl, width, height, withDepth: false);
    }

    private void Fill(DrawTarget target, DrawTarget source) => Fill(target.Framebuffer, (0, 0, target.Width, target.Height), source);

    private void Fill(uint target, (int Left, int Bottom, int Width, int Height) pixels, DrawTarget source)
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, target);
        gl.Viewport(pixels.Left, pixels.Bottom, (uint)pixels.Width, (uint)pixels.Height);
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Main);
        gl.BindTexture(TextureTarget.Texture2D, source.Color);
        DrawCalls.Count++;
        gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
    }

    public void Dispose()
    {
        copy?.Dispose();
        small?.Dispose();
        other?.Dispose();
    }
}
