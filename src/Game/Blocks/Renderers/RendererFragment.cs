using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>The materials of everything that a block shows.</summary>
public sealed class RendererFragment : RendererBase
{
    protected override void Setup()
    {
        map.Clear();
        foreach (var renderer in GetComponentsInChildren<Renderer>())
        {
            var materials = renderer.SharedMaterials;
            for (var i = 0; i < materials.Length; i++)
                if (materials[i] is { } material) AddHolder(new Slot(renderer, i, material));
        }
    }

    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        UseLevelMaterials();
        return base.Load(attributes);
    }

    private sealed class Slot(Renderer renderer, int index, Material material) : Holder(material)
    {
        protected override void Put(Material material)
        {
            var materials = renderer.SharedMaterials;
            materials[index] = material;
            renderer.SharedMaterials = materials;
        }
    }
}
