using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Fades several renderers together. Each gets its own copies of its materials, so that nothing else fades.</summary>
internal sealed class FadeGroup
{
    private readonly Renderer[] renderers;
    private readonly Material[] materials;

    public FadeGroup(IEnumerable<Renderer> candidates)
    {
        renderers = [.. candidates.Where(renderer => renderer.Enabled && renderer.SharedMaterial is not null)];
        materials = [.. renderers.SelectMany(renderer => renderer.Materials).Where(material => material is not null)];
        foreach (var material in materials) RenderModeUtils.SetupMaterialWithBlendMode(material, RenderModeUtils.Mode.Fade);
    }

    /// <summary>At 0 the renderers are disabled, because even invisible ones would hide transparent things behind them.</summary>
    public float Alpha
    {
        get;
        set
        {
            field = value;
            foreach (var material in materials) material.SetAlpha(value);
            foreach (var renderer in renderers)
                if (renderer.IsAlive) renderer.Enabled = value > 0;
        }
    } = 1;
}
