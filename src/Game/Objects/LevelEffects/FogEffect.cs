using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Where a level fades into its background, counted from the camera.</summary>
public sealed class FogEffect : AtmosphereEffect
{
    /// <summary>Of the fog, not of this component.</summary>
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
