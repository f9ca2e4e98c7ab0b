using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Fades a level into its background between two distances from the camera.</summary>
public sealed class FogEffect : AtmosphereEffect
{
    /// <summary>Whether there is fog. Independent of the component's own Enabled.</summary>
    [BuilderField][field: Stored] public new bool Enabled { get; set; } = true;

    [BuilderField][field: Stored] public int StartDistance { get; set; } = 20;

    [BuilderField][field: Stored] public int EndDistance { get; set; } = 50;

    protected override void Apply()
    {
        Atmosphere.Fog = Enabled;
        Atmosphere.FogStart = StartDistance;
        Atmosphere.FogEnd = EndDistance;
    }
}
