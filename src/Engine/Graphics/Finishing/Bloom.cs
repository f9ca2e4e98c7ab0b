using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Settings for the glow in the view of the camera on the same object. Without this component, effects such as particles glow with the
/// default settings, but emissive materials don't glow at all.
/// </summary>
public sealed class Bloom : Component
{
    /// <summary>How far the glow spreads. At the default value, that is about 25 pixels.</summary>
    public float Spread = 2.5f;
    public float Intensity = 0.5f;

    /// <summary>
    /// An emissive material glows if its light is brighter than this. Below 0.5, this also affects all other surfaces: they glow if they
    /// are brighter than 0.5 plus this value.
    /// </summary>
    public float Threshold = 0.5f;
}
