using Rollendra.Engine.App;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws the world as all cameras see it.</summary>
internal sealed class WorldPainter(GL gl) : IDisposable
{
    public void Draw()
    {
        gl.Viewport(0, 0, (uint)Screen.Width, (uint)Screen.Height);
        var sky = Atmosphere.FogColor;
        gl.ClearColor(sky.r, sky.g, sky.b, 1);
        gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
    }

    /// <summary>What was drawn last into the window, the interface included.</summary>
    public unsafe Texture2D ReadScreen()
    {
        var picture = new Texture2D(Screen.Width, Screen.Height, TextureFormat.RGB24);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
        fixed (byte* pixels = picture.Pixels)
            gl.ReadPixels(0, 0, (uint)Screen.Width, (uint)Screen.Height, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
        return picture;
    }

    public void Dispose() { }
}
