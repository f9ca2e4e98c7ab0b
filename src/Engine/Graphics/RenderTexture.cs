namespace Rollendra.Engine.Graphics;

/// <summary>A texture that a camera draws into. The interface and materials can show it.</summary>
public sealed class RenderTexture : Texture
{
    public RenderTexture(int width, int height) => (Width, Height) = (Math.Max(1, width), Math.Max(1, height));

    /// <summary>The id of the OpenGL texture, which has premultiplied alpha. 0 until something has been drawn.</summary>
    internal uint GlTexture => Target?.Color ?? 0;

    internal DrawTarget? Target { get; set; }

    /// <summary>Copies the pixels into a new texture in memory. It is transparent if nothing has been drawn yet.</summary>
    public Texture2D Read(TextureFormat format = TextureFormat.RGBA32, bool mipMaps = false)
    {
        var picture = new Texture2D(Width, Height, format, mipMaps);
        Target?.Read(picture);
        return picture;
    }

    protected internal override void Remove()
    {
        Target?.Dispose();
        Target = null;
        base.Remove();
    }
}
