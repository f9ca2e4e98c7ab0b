using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Creates depth textures for shadow maps.</summary>
internal static class DepthMap
{
    /// <summary>Creates a square depth texture, and a framebuffer to draw into it.</summary>
    /// <param name="compares">Whether shaders get the result of a comparison with the depth, instead of the depth itself.</param>
    public static unsafe (uint Texture, uint Framebuffer) Make(GL gl, int unit, int size, bool compares)
    {
        var texture = gl.GenTexture();
        gl.ActiveTexture(TextureUnit.Texture0 + unit);
        gl.BindTexture(TextureTarget.Texture2D, texture);
        gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.DepthComponent16, (uint)size, (uint)size, 0,
            PixelFormat.DepthComponent, PixelType.UnsignedShort, null);
        gl.SampleSmoothly(TextureTarget.Texture2D, GLEnum.ClampToEdge);
        var compareMode = compares ? GLEnum.CompareRefToTexture : GLEnum.None;
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureCompareMode, (int)compareMode);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureCompareFunc, (int)GLEnum.Lequal);

        var framebuffer = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, TextureTarget.Texture2D, texture, 0);
        gl.DrawBuffer(DrawBufferMode.None);
        gl.ReadBuffer(ReadBufferMode.None);
        return (texture, framebuffer);
    }
}
