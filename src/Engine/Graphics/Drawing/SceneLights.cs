namespace Rollendra.Engine.Graphics;

/// <summary>Finds the light that acts as the sun.</summary>
internal static class SceneLights
{
    /// <summary>Minimum Y of the direction to the sun for shadows. If the sun is lower, they would get too long.</summary>
    public const float MinSunHeight = 0.25f;

    /// <summary>Returns the first directional light for any of the layers in the mask, or null if there is none.</summary>
    public static Light? Sun(uint mask)
    {
        foreach (var light in VisibleWorld.Lights)
            if (light.Type == LightType.Directional && (light.CullingMask & mask) != 0) return light;
        return null;
    }
}
