using Rollendra.Engine.Editing;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>Replaces the materials of a single block.</summary>
public sealed class RendererFragment : RendererBase
{
    /// <summary>The chosen materials of slots that the block has lost. They are used again if it gets a slot with the same name.</summary>
    private readonly Dictionary<string, MaterialSlot> rememberedSlots = [];

    protected override IEnumerable<MaterialSlot> Slots => base.Slots.Concat(rememberedSlots.Values);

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

    /// <summary>Whether the renderer belongs to this block, and not to the editor's drawings or another block below it.</summary>
    private bool IsOwn(Renderer renderer) =>
        renderer.GetComponentInParent<IDrawingAid>() is null && renderer.GetComponentInParent<RendererFragment>() == this;

    /// <summary>Called after the block's renderers were replaced. Slots that still exist keep their chosen materials.</summary>
    public void Reset()
    {
        // Setup() clears the slots, so the chosen materials are remembered first. All slots of one name have the same material.
        foreach (var (key, slots) in map)
        {
            var slot = slots[0];
            var isChosen = !slot.Assigned.IsSameAs(slot.Original);
            if (isChosen) rememberedSlots[key] = new RememberedSlot(this, slot.Assigned);
        }

        Setup();
        var isAwake = Materials is not null;
        if (!isAwake) return;

        // First applies the materials that the level has stored, and then those that were chosen since.
        Load(LoadedAttributes);
        var regainedSlots = rememberedSlots.Values.Where(slot => map.ContainsKey(slot.Assigned.Key));
        Materials!.Value = [.. regainedSlots.Select(slot => ChooseAgain(slot.Assigned))];
        foreach (var key in map.Keys) rememberedSlots.Remove(key);

        foreach (var parent in Transform.GetParents()) parent.GetComponent<CompositeRenderFragment>()?.AddNewSlots(this);
    }

    /// <summary>Returns the material for a new slot. If the chosen one is missing, the new slot's default is the fallback.</summary>
    private MaterialMap ChooseAgain(MaterialMap chosen) =>
        chosen.Missing is null ? chosen : map[chosen.Key][0].DefaultMaterial(materialManager) with { Missing = chosen.Missing };

    /// <summary>Returns the material of a slot; null if the slot no longer exists because the block's renderers were replaced.</summary>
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

    /// <summary>Remembers the chosen material of a slot that no longer exists. It is still updated if that material is replaced.</summary>
    private sealed class RememberedSlot(RendererFragment owner, MaterialMap chosen) : MaterialSlot(owner, chosen)
    {
        public override MaterialMap DefaultMaterial(MaterialProvider? levelMaterials) => Assigned;

        public override void Replace(MaterialMap material) => Assigned = material;
    }
}
