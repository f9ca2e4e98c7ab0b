namespace Rollendra.Engine.Graphics;

/// <summary>Finds the light that acts as the sun.</summary>
internal static class SceneLights
{
    /// <summary>The first directional light that shines on any of the layers in the mask.</summary>
    public static Light? Sun(uint mask)
    {
        foreach (var light in VisibleWorld.Lights)
            if (light.Type == LightType.Directional && (light.CullingMask & mask) != 0) return light;
        return null;
    }
}
