using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>What all shaders know about the view that is being drawn; the block "View" in "view.glsl" has the same order.</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct ViewBlock
{
    public Matrix4x4 ViewProjection;
    public Matrix4x4 SunMatrix;

    /// <summary>The camera's position, and the size of a pixel at distance 1.</summary>
    public Vector4 Eye;

    /// <summary>The camera's forward axis, and 1 when it is orthographic.</summary>
    public Vector4 Axis;

    /// <summary>The direction to the sun, and 1 / the y of that direction.</summary>
    public Vector4 Sun;

    /// <summary>The direction halfway between sun and eye, from which surfaces find their highlights.</summary>
    public Vector4 Half;
    public Vector4 SunColor;
    public Vector4 AmbientMean;
    public Vector4 AmbientUp;
    public Vector4 AmbientSide;

    /// <summary>The factor for the light deep in a corner, which tints and darkens it.</summary>
    public Vector4 Corner;

    /// <summary>What lies behind everything, and 1 when it brightens towards the top left.</summary>
    public Vector4 Backdrop;

    /// <summary>The colour that distant things fade into, and 1 if it gets brighter towards the top left.</summary>
    public Vector4 Haze;

    /// <summary>Left, bottom, 1 / width and 1 / height in pixels.</summary>
    public Vector4 Viewport;

    /// <summary>Where fog begins, 1 / its length, the size of a texel in the sun map, and the height at which columns vanish.</summary>
    public Vector4 Fog;

    /// <summary>Opacity that surfaces write, how much glow is added to it, game time, and the brightness from which they glow.</summary>
    public Vector4 Output;
    public Vector4 VolumeOrigin;
    public Vector4 VolumeScale;
    public FourVectors Marbles;
    public FourVectors MarbleLight;

    /// <summary>The number of lamps in x; the rest is unused.</summary>
    public Vector4 Lamps;
    public Matrix4x4 LampMatrix;

    /// <summary>Position and 1 / range.</summary>
    public EightVectors LampPositions;

    /// <summary>Colour and cosine at the edge of the cone.</summary>
    public EightVectors LampColors;

    /// <summary>Direction and sharpness of the cone.</summary>
    public EightVectors LampAxes;

    [InlineArray(8)]
    public struct EightVectors
    {
        private Vector4 first;
    }

    [InlineArray(4)]
    public struct FourVectors
    {
        private Vector4 first;
    }
}
