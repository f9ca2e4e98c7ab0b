/*
 * Holds the size and sampling settings that textures share; the size is fixed at construction,
 * while filter and wrap mode stay changeable.
 */
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

public enum FilterMode { Point, Bilinear, Trilinear }

public enum TextureWrapMode { Repeat, Clamp, Mirror, MirrorOnce }

public enum TextureFormat { RGB24, RGBA32 }

/// <summary>A picture for materials and the user interface.</summary>
public abstract class Texture : EngineObject
{
    public int Width { get; protected init; }
    public int Height { get; protected init; }
    public FilterMode FilterMode { get; set; } = FilterMode.Bilinear;
    /// <summary>
    /// Starts as Repeat, the enum's zero value.
    /// </summary>
    public TextureWrapMode WrapMode { get; set; }
}
