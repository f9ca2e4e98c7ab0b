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
    /// Emissive materials glow if their light is brighter than this. If the threshold is below 0.5, other surfaces glow too, as soon as
    /// their brightness exceeds the threshold by 0.5.
    /// </summary>
    public float Threshold = 0.5f;
}
