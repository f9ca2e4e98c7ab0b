using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>The names are stored in levels.</summary>
public enum LightType { Spot, Directional, Point }

/// <summary>The names are stored in levels.</summary>
public enum LightShadows { None, Hard, Soft }

/// <summary>Lights the world: everywhere along its z axis, round it, or in a cone.</summary>
public sealed class Light : Component
{
    public LightType Type = LightType.Point;
    public Color Color = Color.White;
    public float Intensity = 1;
    public float Range = 10;

    /// <summary>The whole opening angle in degrees.</summary>
    public float SpotAngle = 30;
    public LightShadows Shadows;
    public uint CullingMask = Layers.All;
}
