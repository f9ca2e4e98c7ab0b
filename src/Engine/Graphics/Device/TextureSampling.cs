/*
 * Writes filter and wrap state into the texture bound to the target on the active unit, so bind it
 * first.
 */
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

internal static class TextureSampling
{
    /// <summary>Sets the bound texture to linear filtering without mipmaps.</summary>
    public static void SampleSmoothly(this GL gl, TextureTarget target, GLEnum edge)
    {
        // OpenGL's default here expects mipmaps, without which the texture would be incomplete.
        gl.TexParameter(target, TextureParameterName.TextureMinFilter, (int)GLEnum.Linear);
        gl.TexParameter(target, TextureParameterName.TextureMagFilter, (int)GLEnum.Linear);
        gl.TexParameter(target, TextureParameterName.TextureWrapS, (int)edge);
        gl.TexParameter(target, TextureParameterName.TextureWrapT, (int)edge);
        // Matters only for targets with a third coordinate, such as 3D textures.
        gl.TexParameter(target, TextureParameterName.TextureWrapR, (int)edge);
    }
}
