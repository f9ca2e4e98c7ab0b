using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>A part of a texture that the interface shows as a picture of its own.</summary>
public sealed class Sprite : EngineObject
{
    /// <param name="rect">In pixels from the texture's lower left corner.</param>
    /// <param name="border">Left, bottom, right and top edges that keep their width when the picture is stretched.</param>
    public Sprite(Texture texture, Rect rect, Vector4 border = default)
    {
        (Texture, Rect, Border) = (texture, rect, border);
        Name = texture.Name;
    }

    public Sprite(Texture texture) : this(texture, new Rect(0, 0, texture.Width, texture.Height))
    {
    }

    public Texture Texture { get; }

    public Rect Rect { get; }

    public Vector4 Border { get; }
}
