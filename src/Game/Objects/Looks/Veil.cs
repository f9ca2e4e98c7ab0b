using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Fades renderers together, each with materials of its own.</summary>
internal sealed class Veil
{
    private readonly Renderer[] renderers;
    private readonly Material[] materials;

    public Veil(IEnumerable<Renderer> shown)
    {
        renderers = [.. shown.Where(renderer => renderer.Enabled && renderer.SharedMaterial is not null)];
        materials = [.. renderers.SelectMany(renderer => renderer.Materials).Where(material => material is not null)];
        foreach (var material in materials) RenderModeUtils.SetupMaterialWithBlendMode(material, RenderModeUtils.Mode.Fade);
    }

    public bool IsEmpty => materials.Length == 0;

    /// <summary>What is faded out is not drawn at all, or it would still hide the dust and glass behind it.</summary>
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
