using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>The values of the current view for all shaders. The order must match the uniform block "View" in "view.glsl".</summary>
[StructLayout(LayoutKind.Sequential)]
internal struct ViewBlock
{
    public Matrix4x4 ViewProjection;
    public Matrix4x4 SunMatrix;

    /// <summary>XYZ: the camera's position. W: <see cref="PixelSize"/>.</summary>
    public Vector4 Eye;

    /// <summary>XYZ: the camera's forward axis. W: 1 if the camera is orthographic.</summary>
    public Vector4 Axis;

    /// <summary>XYZ: the direction to the sun. W: 1 / Y, with Y at least <see cref="SceneLights.MinSunHeight"/>.</summary>
    public Vector4 Sun;

    /// <summary>The half vector between the directions to the sun and to the camera, for highlights.</summary>
    public Vector4 Half;
    public Vector4 SunColor;
    public Vector4 AmbientMean;
    public Vector4 AmbientUp;
    public Vector4 AmbientSide;

    /// <summary>The factor for ambient light and sunlight deep in a corner. It darkens and tints them.</summary>
    public Vector4 Corner;

    /// <summary>XYZ: the background colour. W: 1 if the background gets brighter towards the top left.</summary>
    public Vector4 Background;

    /// <summary>XYZ: the colour that distant objects fade into. W: 1 if that colour gets brighter towards the top left.</summary>
    public Vector4 FogColor;

    /// <summary>The viewport in pixels: left, bottom, 1 / width and 1 / height.</summary>
    public Vector4 Viewport;

    /// <summary>
    /// X: the distance at which fog begins. Y: 1 / the distance from there to full fog. Z is unused.
    /// W: <see cref="SheetHeight"/>.
    /// </summary>
    public Vector4 Fog;

    /// <summary>
    /// X and Y: surfaces write the alpha X + Y * glow. Z: the time for animations. W: the brightness from which emissive surfaces glow.
    /// </summary>
    public Vector4 Output;
    public Vector4 VolumeOrigin;
    public Vector4 VolumeScale;
    public FourVectors Marbles;
    public FourVectors MarbleLight;

    /// <summary>X: the number of lamps. The rest is unused.</summary>
    public Vector4 Lamps;
    public Matrix4x4 LampMatrix;

    /// <summary>XYZ: the lamp's position. W: 1 / its range, or 0 for directional lamps.</summary>
    public EightVectors LampPositions;

    /// <summary>
    /// XYZ: the lamp's colour. W: the cosine of the angle between the axis and the edge of its cone, multiplied by the edge's sharpness.
    /// </summary>
    public EightVectors LampColors;

    /// <summary>XYZ: the axis of the lamp's cone, multiplied by the edge's sharpness. W: the highest component of its colour.</summary>
    public EightVectors LampAxes;

    /// <summary>The size of a pixel at distance 1, in units.</summary>
    public readonly float PixelSize => Eye.W;

    /// <summary>The height of the printed sheet. Surfaces that reach down to it fade into it.</summary>
    public float SheetHeight
    {
        readonly get => Fog.W;
        set => Fog.W = value;
    }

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
