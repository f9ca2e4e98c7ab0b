using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>A part of a texture that the interface shows as a picture of its own.</summary>
public sealed class Sprite : EngineObject
{
    /// <param name="rect">In pixels from the texture's lower left corner.</param>
    public Sprite(Texture texture, Rect rect, Vector4 border = default)
    {
        Texture = texture;
        Rect = rect;
        Border = border;
        Name = texture.Name;
        HasBorder = !border.Equals(default);
        Slices = HasBorder ? MakeSlices() : default;
    }

    public Sprite(Texture texture) : this(texture, new Rect(0, 0, texture.Width, texture.Height))
    {
    }

    public Texture Texture { get; }

    public Rect Rect { get; }

    /// <summary>Left, bottom, right and top edges that keep their width when the picture is stretched.</summary>
    public Vector4 Border { get; }

    internal bool HasBorder { get; }

    /// <summary>Cuts the picture into nine: corners keep their size, edges stretch one way, the middle both.</summary>
    internal SKLattice Slices { get; }

    private SKLattice MakeSlices()
    {
        // Skia counts rows from the top, textures from the bottom.
        var (left, right) = ((int)Rect.XMin, (int)Rect.XMax);
        var top = Texture.Height - (int)Rect.YMax;
        var bottom = Texture.Height - (int)Rect.YMin;
        return new SKLattice
        {
            XDivs = [left + (int)Border.x, right - (int)Border.z],
            YDivs = [top + (int)Border.w, bottom - (int)Border.y],
            Bounds = new SKRectI(left, top, right, bottom),
        };
    }
}
