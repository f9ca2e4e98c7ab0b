using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// How light spreads from glowing things, for the camera on the same object. A camera without this component uses the default values,
/// and materials that emit light don't glow in its view.
/// </summary>
public sealed class Bloom : Component
{
    /// <summary>How far the light reaches; the default is 2.5.</summary>
    public float Spread = 2.5f;
    public float Intensity = 0.5f;

    /// <summary>Materials glow as far as the light they emit is brighter than this. Below 0.5, all bright surfaces glow too.</summary>
    public float Threshold = 0.5f;
}
