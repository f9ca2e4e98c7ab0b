namespace Rollendra.Engine.Graphics;

/// <summary>Finds the light that acts as the sun.</summary>
internal static class SceneLights
{
    /// <summary>The least y of the direction towards the sun with which shadows are thrown; below that, they would get too long.</summary>
    public const float MinSunHeight = 0.25f;

    /// <summary>The first directional light that shines on any of the layers in the mask.</summary>
    public static Light? Sun(uint mask)
    {
        foreach (var light in VisibleWorld.Lights)
            if (light.Type == LightType.Directional && (light.CullingMask & mask) != 0) return light;
        return null;
    }
}
