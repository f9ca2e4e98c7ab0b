using Rollendra.Engine.Editing;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>The materials of everything that a block shows.</summary>
public sealed class RendererFragment : RendererBase
{
    /// <summary>What the places showed last, also those that are gone: the block may get such parts back.</summary>
    private MaterialMap[] known = [];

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

    /// <summary>Not what the level editor draws, nor a block that an author put below this one.</summary>
    private bool IsOwn(Renderer renderer) =>
        renderer.GetComponentInParent<IDrawingAid>() is null && renderer.GetComponentInParent<RendererFragment>() == this;

    /// <summary>For a block whose renderers were all replaced: the new ones get the materials that were chosen for the old.</summary>
    public void Reset()
    {
        known = [.. (Materials?.Value ?? []).UnionBy(known, place => place.Key)];
        Setup();
        if (Materials is null) return;
        Load(LoadedAttributes);
        Materials.Value = [.. from place in known where map.ContainsKey(place.Key) select Again(place)];
        foreach (var above in Transform.GetParents()) above.GetComponent<CompositeRenderFragment>()?.TakeNewPlaces(this);
    }

    /// <summary>What a place of that name shows now that it is there again.</summary>
    private MaterialMap Again(MaterialMap place)
    {
        var own = map[place.Key][0].WithoutChoice(materialManager);
        if (place.Name == place.Key) return own;
        return place.Missing is null && place.Material.IsAlive ? place : own with { Missing = place.Name };
    }

    /// <summary>None where the block lost the place: it may have other parts by now.</summary>
    public MaterialMap? At(string key) => map.GetValueOrDefault(key)?[0].Given;

    public override IEnumerable<(Target Target, MaterialMap? Own)> TargetsOf(string key) =>
        map.ContainsKey(key) ? [(new Target(this, key), null)] : [];

    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        UseLevelMaterials();
        return base.Load(attributes);
    }

    protected override bool Misses(MaterialMap place, string name) => place.Name == name;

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
}
