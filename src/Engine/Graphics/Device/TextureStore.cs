using Rollendra.Engine.Scene;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Pictures on the graphics card; those that nobody shows any more are forgotten.</summary>
internal sealed class TextureStore(GL gl) : IDisposable
{
    /// <summary>After this many frames in which a picture wasn't drawn, it is deleted.</summary>
    private const int MaxFramesUnused = 600;

    /// <summary>The value of GL_MIRROR_CLAMP_TO_EDGE, which not every graphics driver knows.</summary>
    private const int MirrorClampToEdge = 0x8743;
    private readonly Dictionary<Texture2D, Entry> entries = [];

    /// <summary>Separate from the pictures, because one picture may be shown with several filters and wrap modes at once.</summary>
    private readonly Dictionary<(FilterMode, TextureWrapMode), uint> samplers = [];
    private readonly bool canMirrorOnce = gl.IsExtensionPresent("GL_ARB_texture_mirror_clamp_to_edge");
    private LoadedScene? scene;

    private sealed class Entry(uint id)
    {
        public readonly uint Id = id;
        public int Version = -1;
        public long LastUse;
    }

    /// <summary>Lets shaders read a texture from this unit, with its own filter and wrap mode. Null unbinds the last one.</summary>
    public void Bind(int unit, Texture? texture)
    {
        gl.ActiveTexture(TextureUnit.Texture0 + unit);
        gl.BindSampler((uint)unit, texture is Texture2D ? SamplerFor(texture.FilterMode, texture.WrapMode) : 0);
        switch (texture)
        {
            case Texture2D picture:
                BindPicture(picture.Source);
                break;
            case RenderTexture drawn:
                gl.BindTexture(TextureTarget.Texture2D, drawn.GlTexture);
                break;
            default:
                gl.BindTexture(TextureTarget.Texture2D, 0);
                break;
        }
    }

    private void BindPicture(Texture2D picture)
    {
        if (!entries.TryGetValue(picture, out var entry)) entries[picture] = entry = new Entry(gl.GenTexture());
        entry.LastUse = App.Clock.Frame;
        gl.BindTexture(TextureTarget.Texture2D, entry.Id);
        if (entry.Version == picture.Version) return;
        entry.Version = picture.Version;
        gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        gl.TexImage2D<byte>(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, (uint)picture.Width, (uint)picture.Height, 0,
            PixelFormat.Rgba, PixelType.UnsignedByte, picture.Pixels);
        gl.GenerateMipmap(TextureTarget.Texture2D);
    }

    /// <summary>The sampler that reads textures with this filter and wrap mode.</summary>
    private uint SamplerFor(FilterMode filter, TextureWrapMode wrap)
    {
        if (samplers.TryGetValue((filter, wrap), out var cached)) return cached;

        var (whenShrunk, whenEnlarged) = filter switch
        {
            FilterMode.Point => (GLEnum.NearestMipmapNearest, GLEnum.Nearest),
            FilterMode.Bilinear => (GLEnum.LinearMipmapNearest, GLEnum.Linear),
            _ => (GLEnum.LinearMipmapLinear, GLEnum.Linear),
        };
        var edge = wrap switch
        {
            TextureWrapMode.Repeat => (int)GLEnum.Repeat,
            TextureWrapMode.Clamp => (int)GLEnum.ClampToEdge,
            TextureWrapMode.MirrorOnce when canMirrorOnce => MirrorClampToEdge,
            _ => (int)GLEnum.MirroredRepeat,
        };
        var sampler = gl.GenSampler();
        samplers[(filter, wrap)] = sampler;
        gl.SamplerParameter(sampler, SamplerParameterI.MinFilter, (int)whenShrunk);
        gl.SamplerParameter(sampler, SamplerParameterI.MagFilter, (int)whenEnlarged);
        gl.SamplerParameter(sampler, SamplerParameterI.WrapS, edge);
        gl.SamplerParameter(sampler, SamplerParameterI.WrapT, edge);
        return sampler;
    }

    /// <summary>Frees the pictures that haven't been drawn for a while.</summary>
    public void FreeUnused()
    {
        // When the scene changes, all pictures are deleted, so that those of the last level don't take memory beside those of the next.
        var isNewScene = scene != SceneManager.Active;
        scene = SceneManager.Active;
        if (!isNewScene && App.Clock.Frame % MaxFramesUnused != 0) return;

        // A Dictionary, unlike a List, may lose entries while a loop runs over it.
        foreach (var (picture, entry) in entries)
        {
            var isUnused = App.Clock.Frame - entry.LastUse > MaxFramesUnused;
            if (!isNewScene && !isUnused) continue;
            gl.DeleteTexture(entry.Id);
            entries.Remove(picture);
        }
    }

    public void Dispose()
    {
        foreach (var entry in entries.Values) gl.DeleteTexture(entry.Id);
        foreach (var sampler in samplers.Values) gl.DeleteSampler(sampler);
    }
}
