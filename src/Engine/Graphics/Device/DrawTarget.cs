using System.Collections.Concurrent;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>An OpenGL framebuffer with a colour texture and, if needed, a depth and stencil buffer.</summary>
internal sealed class DrawTarget : IDisposable
{
    /// <summary>The OpenGL objects of disposed and garbage-collected targets. Only the main thread may delete them.</summary>
    private static readonly ConcurrentQueue<(uint Framebuffer, uint Color, uint SampledColor, uint Depth)> leftOver = [];

    private readonly GL gl;
    private readonly uint sampledColor, depth;
    private bool freed;

    /// <param name="samples">With several samples a pixel, edges get smooth. Such a target has no colour texture.</param>
    public unsafe DrawTarget(GL gl, int width, int height, bool withDepth = true, uint samples = 0)
    {
        this.gl = gl;
        (Width, Height) = (width, height);
        Framebuffer = gl.GenFramebuffer();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, Framebuffer);
        if (withDepth) depth = AddBuffer(FramebufferAttachment.DepthStencilAttachment, InternalFormat.Depth24Stencil8, samples);
        if (samples > 0)
        {
            // Every graphics driver supports four samples in a renderbuffer, but perhaps only one in a texture.
            sampledColor = AddBuffer(FramebufferAttachment.ColorAttachment0, InternalFormat.Rgba8, samples);
            return;
        }

        Color = gl.GenTexture();
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Main);
        gl.BindTexture(TextureTarget.Texture2D, Color);
        gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, (uint)width, (uint)height, 0,
            PixelFormat.Rgba, PixelType.UnsignedByte, null);
        gl.SampleSmoothly(TextureTarget.Texture2D, GLEnum.ClampToEdge);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, Color, 0);
    }

    public uint Framebuffer { get; }
    public uint Color { get; }
    public int Width { get; }
    public int Height { get; }

    /// <summary>Attaches a renderbuffer, which shaders can't read.</summary>
    private uint AddBuffer(FramebufferAttachment attachment, InternalFormat format, uint samples)
    {
        var buffer = gl.GenRenderbuffer();
        gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, buffer);
        gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, samples, format, (uint)Width, (uint)Height);
        gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, attachment, RenderbufferTarget.Renderbuffer, buffer);
        return buffer;
    }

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
        leftOver.Enqueue((Framebuffer, Color, sampledColor, depth));
        GC.SuppressFinalize(this);
    }

    ~DrawTarget()
    {
        if (!freed) leftOver.Enqueue((Framebuffer, Color, sampledColor, depth));
    }

    public static void FreeLeftOver(GL gl)
    {
        while (leftOver.TryDequeue(out var target))
        {
            gl.DeleteFramebuffer(target.Framebuffer);
            gl.DeleteTexture(target.Color);
            gl.DeleteRenderbuffer(target.SampledColor);
            gl.DeleteRenderbuffer(target.Depth);
        }
    }
}
