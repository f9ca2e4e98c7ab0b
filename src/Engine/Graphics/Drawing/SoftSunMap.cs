using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// A blurred copy of the sun's shadow map, at half its resolution. A single sample of it gives a soft shadow edge, which would take many
/// samples of the sharp map.
/// </summary>
internal sealed class SoftSunMap : IDisposable
{
    /// <summary>In texels of the sharp map. The shader "soften" reads up to this far around a texel of the soft map.</summary>
    private const int BlurReach = 4;

    private readonly GL gl;
    private readonly uint emptyArray;
    private readonly uint texture, framebuffer;
    private readonly int size;

    /// <param name="sharpSize">The width and height of the sharp map in texels.</param>
    public unsafe SoftSunMap(GL gl, uint emptyArray, int sharpSize)
    {
        this.gl = gl;
        this.emptyArray = emptyArray;
        size = SizeFor(sharpSize);
        texture = gl.GenTexture();
        Bind();
        gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.R16, (uint)size, (uint)size, 0,
            PixelFormat.Red, PixelType.UnsignedShort, null);
        gl.SampleSmoothly(TextureTarget.Texture2D, GLEnum.ClampToEdge);

        framebuffer = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, texture, 0);
    }

    /// <summary>Returns the width and height in texels.</summary>
    public static int SizeFor(int sharpSize) => sharpSize / 2;

    /// <summary>Blurs areas of the sharp map again.</summary>
    /// <param name="program">The shader "soften".</param>
    /// <param name="sharpMap">A depth texture.</param>
    public void Update(ShaderProgram program, uint sharpMap, MapAreas areas)
    {
        if (areas.Count == 0) return;
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        gl.Viewport(0, 0, (uint)size, (uint)size);
        gl.Disable(EnableCap.DepthTest);
        gl.Disable(EnableCap.CullFace);
        gl.Enable(EnableCap.ScissorTest);
        gl.BindVertexArray(emptyArray);
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.SharpSunMap);
        gl.BindTexture(TextureTarget.Texture2D, sharpMap);
        program.Use();
        foreach (var area in areas)
        {
            var left = Math.Max(area.Left - BlurReach, 0) / 2;
            var bottom = Math.Max(area.Bottom - BlurReach, 0) / 2;
            var right = (area.Right + BlurReach + 1) / 2;
            var top = (area.Top + BlurReach + 1) / 2;
            GlState.Scissor(gl, (left, bottom, right - left, top - bottom));

            // The shader computes the corners of a single triangle that covers the whole map.
            gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        }

        gl.Disable(EnableCap.ScissorTest);
        gl.Enable(EnableCap.CullFace);
        gl.Enable(EnableCap.DepthTest);
    }

    public void Bind()
    {
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.SunMap);
        gl.BindTexture(TextureTarget.Texture2D, texture);
    }

    public void Dispose()
    {
        gl.DeleteTexture(texture);
        gl.DeleteFramebuffer(framebuffer);
    }
}
