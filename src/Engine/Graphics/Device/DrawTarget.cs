using System.Collections.Concurrent;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>An OpenGL framebuffer with a colour texture and, if needed, a depth and stencil buffer.</summary>
internal sealed class DrawTarget : IDisposable
{
    /// <summary>The OpenGL objects of disposed and garbage-collected targets. Only the main thread may delete them.</summary>
    private static readonly ConcurrentQueue<(uint Framebuffer, uint Color, uint Depth)> leftOver = [];

    private readonly GL gl;
    private readonly uint depth;
    private bool freed;

    /// <param name="samples">With more than one sample a pixel, edges get smooth. Shaders can't read such a target.</param>
    public unsafe DrawTarget(GL gl, int width, int height, bool withDepth = true, uint samples = 1)
    {
        this.gl = gl;
        (Width, Height) = (width, height);
        Framebuffer = gl.GenFramebuffer();
        Color = gl.GenTexture();
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Main);
        var kind = samples > 1 ? TextureTarget.Texture2DMultisample : TextureTarget.Texture2D;
        gl.BindTexture(kind, Color);
        if (samples > 1)
        {
            gl.TexImage2DMultisample(kind, samples, InternalFormat.Rgba8, (uint)width, (uint)height, fixedsamplelocations: true);
        }
        else
        {
            gl.TexImage2D(kind, 0, InternalFormat.Rgba8, (uint)width, (uint)height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, null);
            gl.SampleSmoothly(kind, GLEnum.ClampToEdge);
        }

        gl.BindFramebuffer(FramebufferTarget.Framebuffer, Framebuffer);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, kind, Color, 0);
        if (!withDepth) return;
        depth = gl.GenRenderbuffer();
        gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, depth);
        gl.RenderbufferStorageMultisample(
            RenderbufferTarget.Renderbuffer, samples > 1 ? samples : 0, InternalFormat.Depth24Stencil8, (uint)width, (uint)height);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthStencilAttachment,
            RenderbufferTarget.Renderbuffer, depth);
    }

    public uint Framebuffer { get; }
    public uint Color { get; }
    public int Width { get; }
    public int Height { get; }

    public void Read(Texture2D picture)
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, Framebuffer);
        Read(gl, picture);
    }

    /// <summary>Copies the bound framebuffer into a texture, and converts premultiplied alpha to straight alpha.</summary>
    public static unsafe void Read(GL gl, Texture2D picture)
    {
        gl.PixelStore(PixelStoreParameter.PackAlignment, 1);
        fixed (byte* pixels = picture.Pixels)
            gl.ReadPixels(0, 0, (uint)picture.Width, (uint)picture.Height, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);

        // Textures have four bytes per pixel in any format. With RGB24, all pixels are opaque.
        var bytes = picture.Pixels;
        for (var pixel = 0; pixel < bytes.Length; pixel += 4)
        {
            var alpha = bytes[pixel + 3];
            if (picture.Format == TextureFormat.RGB24)
            {
                bytes[pixel + 3] = 255;
            }
            else if (alpha is > 0 and < 255)
            {
                for (var channel = 0; channel < 3; channel++)
                    bytes[pixel + channel] = (byte)Math.Min(255, bytes[pixel + channel] * 255 / alpha);
            }
        }

        picture.Apply();
    }

    public void Dispose()
    {
        if (freed) return;
        freed = true;
        leftOver.Enqueue((Framebuffer, Color, depth));
        GC.SuppressFinalize(this);
    }

    ~DrawTarget()
    {
        if (!freed) leftOver.Enqueue((Framebuffer, Color, depth));
    }

    public static void FreeLeftOver(GL gl)
    {
        while (leftOver.TryDequeue(out var target))
        {
            gl.DeleteFramebuffer(target.Framebuffer);
            gl.DeleteTexture(target.Color);
            if (target.Depth != 0) gl.DeleteRenderbuffer(target.Depth);
        }
    }
}
