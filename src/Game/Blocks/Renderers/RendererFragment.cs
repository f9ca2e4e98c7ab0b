using Rollendra.Engine.Editing;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>The materials of everything that a block shows.</summary>
public sealed class RendererFragment : RendererBase
{
    /// <summary>The materials that were chosen for places that are gone. They are kept, since the block may get such parts again.</summary>
    private readonly Dictionary<string, Holder> lost = [];

    protected override IEnumerable<Holder> Holders => base.Holders.Concat(lost.Values);

    protected override void Setup()
    {
        map.Clear();
        foreach (var renderer in GetComponentsInChildren<Renderer>())
        {
            if (!IsOwn(renderer)) continue;
            var materials = renderer.SharedMaterials;
            for (var i = 0; i < materials.Length; i++)
                if (materials[i] is { } material) AddHolder(new Slot(this, renderer, i, material));
        }
    }

    /// <summary>Whether the renderer is part of this block, not of the editor's drawings or of another block below it.</summary>
    private bool IsOwn(Renderer renderer) =>
        renderer.GetComponentInParent<IDrawingAid>() is null && renderer.GetComponentInParent<RendererFragment>() == this;

    /// <summary>For a block whose renderers were all replaced: the new ones get the materials that were chosen for the old.</summary>
    public void Reset()
    {
        foreach (var (key, places) in map)
            if (!places[0].Given.IsSameAs(places[0].First)) lost[key] = new LostPlace(this, places[0].Given);
        Setup();
        if (Materials is null) return;
        Load(LoadedAttributes);
        Materials.Value = [.. from place in lost.Values where map.ContainsKey(place.Given.Key) select Again(place.Given)];
        foreach (var key in map.Keys) lost.Remove(key);
        foreach (var above in Transform.GetParents()) above.GetComponent<CompositeRenderFragment>()?.TakeNewPlaces(this);
    }

    /// <summary>If the chosen material is missing, the new part shows its own material instead, not that of the old part.</summary>
    private MaterialMap Again(MaterialMap picked) =>
        picked.Missing is null ? picked : map[picked.Key][0].WithoutChoice(materialManager) with { Missing = picked.Missing };

    /// <summary>null if the block no longer has this place, because its parts have changed.</summary>
    public MaterialMap? At(string key) => map.GetValueOrDefault(key)?[0].Given;

    public override IEnumerable<(Target Target, MaterialMap? Own)> TargetsOf(string key) =>
        map.ContainsKey(key) ? [(new Target(this, key), null)] : [];

    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        UseLevelMaterials();
        return base.Load(attributes);
    }

    private sealed class Slot(RendererFragment owner, Renderer renderer, int index, Material first)
        : Holder(owner, new MaterialMap(first.Name, first))
    {
        public override MaterialMap WithoutChoice(MaterialProvider? levelMaterials) =>
            levelMaterials?.GetMaterial(First.Key) is { } own ? new MaterialMap(First.Key, own) : First;

        public override void Replace(MaterialMap next)
        {
            if (Given.IsSameAs(next)) return;
            Given = next;
            var materials = renderer.SharedMaterials;
            materials[index] = next.Material;
            renderer.SharedMaterials = materials;
        }
    }

    /// <summary>Its material can still be replaced or deleted, as if the place were still there.</summary>
    private sealed class LostPlace(RendererFragment owner, MaterialMap picked) : Holder(owner, picked)
    {
        public override MaterialMap WithoutChoice(MaterialProvider? levelMaterials) => Given;

        public override void Replace(MaterialMap next) => Given = next;
    }
}
