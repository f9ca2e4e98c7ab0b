using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>The names are stored in levels.</summary>
public enum LightType { Spot, Directional, Point }

/// <summary>The names are stored in levels.</summary>
public enum LightShadows { None, Hard, Soft }

/// <summary>Lights the world: everywhere in one direction, all around itself, or in a cone, as its type says.</summary>
public sealed class Light : Component
{
    public LightType Type = LightType.Point;
    public Color Color = Color.White;
    public float Intensity = 1;
    public float Range = 10;

    /// <summary>The whole opening angle in degrees.</summary>
    public float SpotAngle = 30;
    public LightShadows Shadows;
    public uint CullingMask = BuiltInLayers.All;

    /// <summary>
    /// The default direction of a level's sun: top faces are fully lit, left faces by half, and shadows fall to the right.
    /// </summary>
    public static Quaternion SunRotation { get; } = Quaternion.LookRotation(new Vector3(0.35f, -1, 0.55f));

    /// <summary>A new object with the sun that levels have.</summary>
    public static Light MakeSun()
    {
        var sun = new SceneObject("Sun").AddComponent<Light>();
        sun.Type = LightType.Directional;
        sun.Shadows = LightShadows.Soft;
        sun.Transform.Rotation = SunRotation;
        return sun;
    }

    protected override void OnEnable() => VisibleWorld.Lights.Add(this);

    protected override void OnDisable() => VisibleWorld.Lights.Remove(this);
}
