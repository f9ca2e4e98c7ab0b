using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Sets the OpenGL state for drawing the world.</summary>
internal static class GlState
{
    /// <summary>Sets all the state that drawing relies on. The user interface uses the same context and changes it.</summary>
    public static void Reset(GL gl)
    {
        gl.Disable(EnableCap.Blend);
        gl.Disable(EnableCap.StencilTest);
        gl.Disable(EnableCap.ScissorTest);
        gl.Disable(EnableCap.FramebufferSrgb);
        gl.Enable(EnableCap.Multisample);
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
    /// Sets the blend function. In a texture, alpha is the opacity, and adds up. In the window's picture, alpha is how much a pixel glows,
    /// and objects drawn over the pixel reduce it.
    /// </summary>
    public static void Blend(GL gl, BlendingFactor source, BlendingFactor destination, bool intoTexture)
    {
        if (intoTexture) gl.BlendFuncSeparate(source, destination, BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        else gl.BlendFuncSeparate(source, destination, BlendingFactor.Zero, destination);
    }
}
