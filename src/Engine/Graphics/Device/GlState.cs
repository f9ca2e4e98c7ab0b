using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>OpenGL's settings for drawing the world. The interface is painted in the same context and changes them.</summary>
internal static class GlState
{
    /// <summary>Sets everything that drawing the world relies on.</summary>
    public static void Reset(GL gl)
    {
        gl.Disable(EnableCap.Blend);
        gl.Disable(EnableCap.StencilTest);
        gl.Disable(EnableCap.ScissorTest);
        gl.Disable(EnableCap.FramebufferSrgb);
        gl.Disable(EnableCap.Multisample);
        gl.Disable(EnableCap.Dither);
        gl.Disable(EnableCap.PolygonOffsetFill);
        gl.Disable(EnableCap.PrimitiveRestart);
        gl.Disable(EnableCap.SampleAlphaToCoverage);
        gl.Enable(EnableCap.DepthTest);
        gl.Enable(EnableCap.CullFace);
        gl.DepthFunc(DepthFunction.Lequal);
        gl.DepthMask(true);
        gl.DepthRange(0.0, 1.0);
        gl.ClearDepth(1.0);
        gl.ClearStencil(0);
        gl.StencilMask(0xff);
        gl.ColorMask(true, true, true, true);
        gl.CullFace(TriangleFace.Back);
        gl.FrontFace(FrontFaceDirection.CW);
        gl.PolygonMode(TriangleFace.FrontAndBack, PolygonMode.Fill);
        gl.BlendEquation(BlendEquationModeEXT.FuncAdd);
        gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        gl.PixelStore(PixelStoreParameter.UnpackRowLength, 0);
        gl.PixelStore(PixelStoreParameter.UnpackSkipPixels, 0);
        gl.PixelStore(PixelStoreParameter.UnpackSkipRows, 0);
        gl.PixelStore(PixelStoreParameter.PackAlignment, 1);
        gl.PixelStore(PixelStoreParameter.PackRowLength, 0);
        gl.BindBuffer(BufferTargetARB.PixelUnpackBuffer, 0);
        gl.BindBuffer(BufferTargetARB.PixelPackBuffer, 0);
        foreach (var (_, unit) in TextureUnits.Names) gl.BindSampler((uint)unit, 0);
        InstanceData.UseIdentity(gl);
    }

    public static void Scissor(GL gl, (int Left, int Bottom, int Width, int Height) pixels) =>
        gl.Scissor(pixels.Left, pixels.Bottom, (uint)pixels.Width, (uint)pixels.Height);

    /// <summary>
    /// Sets how colours mix. In a texture, alpha is opacity and adds up. In the window's picture, alpha says how much a pixel glows, and
    /// whatever is drawn over the pixel reduces it.
    /// </summary>
    public static void Blend(GL gl, BlendingFactor source, BlendingFactor destination, bool intoTexture)
    {
        if (intoTexture) gl.BlendFuncSeparate(source, destination, BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        else gl.BlendFuncSeparate(source, destination, BlendingFactor.Zero, destination);
    }
}
