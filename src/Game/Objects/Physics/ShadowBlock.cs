using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Sets how all renderers of a block cast and receive shadows. The values are applied when the block starts.</summary>
public sealed class ShadowBlock : Component
{
    [BuilderField][field: Stored] public ShadowCastingMode ShadowCastingMode { get; set; } = ShadowCastingMode.On;

    [BuilderField][field: Stored] public bool ReceiveShadows { get; set; } = true;

    protected override void Start()
    {
        foreach (var renderer in GetComponentsInChildren<Renderer>(includeInactive: true))
        {
            renderer.ShadowCasting = ShadowCastingMode;
            renderer.ReceiveShadows = ReceiveShadows;
        }
    }
}
