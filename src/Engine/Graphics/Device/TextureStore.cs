using Rollendra.Engine.Scene;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Caches textures on the graphics card.</summary>
internal sealed class TextureStore(GL gl) : IDisposable
{
    /// <summary>A texture is removed from the cache after this many frames without a use.</summary>
    private const int MaxFramesUnused = 600;

    /// <summary>The value of GL_MIRROR_CLAMP_TO_EDGE, which not every graphics driver knows.</summary>
    private const int MirrorClampToEdge = 0x8743;
    private readonly Dictionary<Texture2D, Entry> entries = [];

    /// <summary>Samplers are separate objects, because the same picture can be used with different filters and wrap modes.</summary>
    private readonly Dictionary<(FilterMode, TextureWrapMode), uint> samplers = [];
    private readonly bool canMirrorOnce = gl.IsExtensionPresent("GL_ARB_texture_mirror_clamp_to_edge");
    private LoadedScene? scene;

    private sealed class Entry(uint id)
    {
        public readonly uint Id = id;
        public int Version = -1;
        public long LastUse;
    }

    /// <summary>Binds a texture and a sampler with its filter and wrap mode to a texture unit. Null unbinds the last texture.</summary>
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

    /// <summary>Removes unused textures. Call this in every frame: it checks only once in <see cref="MaxFramesUnused"/> frames.</summary>
    public void FreeUnused()
    {
        // When the scene changes, the cache is emptied, so that the last level's textures don't take memory beside those of the next.
        var isNewScene = scene != SceneManager.Active;
        scene = SceneManager.Active;
        if (!isNewScene && App.Clock.Frame % MaxFramesUnused != 0) return;

        // Unlike a List, a Dictionary allows removing entries during enumeration.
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
