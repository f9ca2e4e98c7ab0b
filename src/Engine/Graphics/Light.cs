using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Don't rename the values: level files contain their names.</summary>
public enum LightType { Spot, Directional, Point }

/// <summary>Don't rename the values: level files contain their names.</summary>
public enum LightShadows { None, Hard, Soft }

/// <summary>A directional, point or spot light.</summary>
public sealed class Light : Component
{
    public LightType Type = LightType.Point;
    public Color Color = Color.White;
    public float Intensity = 1;
    public float Range = 10;

    /// <summary>The full opening angle of a spot light's cone, in degrees.</summary>
    public float SpotAngle = 30;
    public LightShadows Shadows;
    public uint CullingMask = BuiltInLayers.All;

    /// <summary>The default direction of a level's sun. It lights top and left faces, and shadows fall to the right.</summary>
    public static Quaternion SunRotation { get; } = Quaternion.LookRotation(new Vector3(0.35f, -1, 0.55f));

    /// <summary>Creates an object with a level's default sun.</summary>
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
