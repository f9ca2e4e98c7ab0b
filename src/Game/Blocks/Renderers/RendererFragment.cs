using Rollendra.Engine.Editing;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>The materials of everything that a block shows.</summary>
public sealed class RendererFragment : RendererBase
{
    /// <summary>The materials that were chosen for slots that are gone. They are kept, since the block may get such parts again.</summary>
    private readonly Dictionary<string, MaterialSlot> lostSlots = [];

    protected override IEnumerable<MaterialSlot> Slots => base.Slots.Concat(lostSlots.Values);

    /// <summary>Finds all materials of the block's own renderers.</summary>
    protected override void Setup()
    {
        map.Clear();
        foreach (var renderer in GetComponentsInChildren<Renderer>())
        {
            if (!IsOwn(renderer)) continue;
            var materials = renderer.SharedMaterials;
            for (var i = 0; i < materials.Length; i++)
                if (materials[i] is { } material) AddSlot(new RendererSlot(this, renderer, i, material));
        }
    }

    /// <summary>Whether the renderer is part of this block, not of the editor's drawings or of another block below it.</summary>
    private bool IsOwn(Renderer renderer) =>
        renderer.GetComponentInParent<IDrawingAid>() is null && renderer.GetComponentInParent<RendererFragment>() == this;

    /// <summary>
    /// Called after all renderers of the block were replaced. The new ones get the materials that were chosen for the old ones, as far as
    /// they have the same slots.
    /// </summary>
    public void Reset()
    {
        // Remember the chosen materials, because Setup fills the map anew.
        foreach (var (key, slots) in map)
        {
            var slot = slots[0];
            var isChosen = !slot.Assigned.IsSameAs(slot.Original);
            if (isChosen) lostSlots[key] = new LostSlot(this, slot.Assigned);
        }

        Setup();
        var isAwake = Materials is not null;
        if (!isAwake) return;
        Load(LoadedAttributes);

        var regainedSlots = lostSlots.Values.Where(slot => map.ContainsKey(slot.Assigned.Key));
        Materials!.Value = [.. regainedSlots.Select(slot => ChooseAgain(slot.Assigned))];
        foreach (var key in map.Keys) lostSlots.Remove(key);

        foreach (var parent in Transform.GetParents()) parent.GetComponent<CompositeRenderFragment>()?.TakeNewSlots(this);
    }

    /// <summary>If the chosen material is missing, the new part shows its own material instead, not that of the old part.</summary>
    private MaterialMap ChooseAgain(MaterialMap chosen) =>
        chosen.Missing is null ? chosen : map[chosen.Key][0].DefaultMaterial(materialManager) with { Missing = chosen.Missing };

    /// <summary>null if the block no longer has this slot, because its parts have changed.</summary>
    public MaterialMap? MaterialAt(string key) => map.GetValueOrDefault(key)?[0].Assigned;

    public override IEnumerable<(Target Target, MaterialMap? GroupMaterial)> TargetsOf(string key) =>
        map.ContainsKey(key) ? [(new Target(this, key), null)] : [];

    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        UseLevelMaterials();
        return base.Load(attributes);
    }

    /// <summary>One of a renderer's materials.</summary>
    private sealed class RendererSlot(RendererFragment owner, Renderer renderer, int index, Material original)
        : MaterialSlot(owner, new MaterialMap(original.Name, original))
    {
        public override MaterialMap DefaultMaterial(MaterialProvider? levelMaterials) =>
            levelMaterials?.GetMaterial(Original.Key) is { } namesake ? new MaterialMap(Original.Key, namesake) : Original;

        public override void Replace(MaterialMap material)
        {
            if (Assigned.IsSameAs(material)) return;
            Assigned = material;
            var materials = renderer.SharedMaterials;
            materials[index] = material.Material;
            renderer.SharedMaterials = materials;
        }
    }

    /// <summary>Its material can still be replaced or deleted, as if the slot were still there.</summary>
    private sealed class LostSlot(RendererFragment owner, MaterialMap chosen) : MaterialSlot(owner, chosen)
    {
        public override MaterialMap DefaultMaterial(MaterialProvider? levelMaterials) => Assigned;

        public override void Replace(MaterialMap material) => Assigned = material;
    }
}
