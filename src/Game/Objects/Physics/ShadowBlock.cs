using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Sets how everything that a block shows throws and receives shadows. The values count from the start on.</summary>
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
