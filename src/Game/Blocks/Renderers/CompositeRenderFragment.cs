namespace Rollendra.Game.Blocks;

/// <summary>The materials of a placed group: those that its inner blocks show.</summary>
public sealed class CompositeRenderFragment : RendererBase
{
    /// <summary>Shows the level's own materials inside the group too.</summary>
    public bool preloadMaterials;

    protected override void Setup() { }

    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        // Once restyled, the inner blocks no longer show the names by which their materials are known.
        if (map.Count == 0) Collect();
        if (preloadMaterials) UseLevelMaterials();
        return base.Load(attributes);
    }

    /// <summary>For a group that is unpacked: the groups within it go on with the materials that it was given.</summary>
    public void PassOn(IEnumerable<CompositeRenderFragment> groups)
    {
        var chosen = Chosen(materialManager).ToDictionary(place => place.Key);
        foreach (var group in groups) group.Follow(place => chosen.GetValueOrDefault(place.Name, place));
    }

    /// <summary>For a group whose blocks already show what takes the place of its materials, or what was picked over them.</summary>
    public void Follow(Func<MaterialMap, MaterialMap> next)
    {
        foreach (var holder in map.Values.SelectMany(holders => holders)) holder.Shown = next(holder.Shown) with { Key = holder.Shown.Key };
    }

    private void Collect()
    {
        foreach (var fragment in getRendererFragments(Transform, ignoreFirst: true))
        {
            var materials = fragment.Materials.Value;
            for (var i = 0; i < materials.Length; i++) AddHolder(new Entry(fragment, i, materials[i]));
        }
    }

    /// <summary>The topmost renderer fragments below a transform, or its own.</summary>
    public static IEnumerable<RendererFragment> getRendererFragments(Transform transform, bool ignoreFirst)
    {
        if (!ignoreFirst && transform.GetComponent<RendererFragment>() is { } own)
        {
            yield return own;
            yield break;
        }

        for (var i = 0; i < transform.ChildCount; i++)
            foreach (var fragment in getRendererFragments(transform.GetChild(i), false)) yield return fragment;
    }

    private sealed class Entry(RendererFragment fragment, int index, MaterialMap first) : Holder(fragment, first)
    {
        /// <summary>Not if the group offers the place itself, and another was picked there.</summary>
        protected override bool IsSeen => fragment.Materials.Value[index].Name == Shown.Name;

        public override MaterialMap WithoutChoice(MaterialProvider? levelMaterials) =>
            First.Material.IsAlive ? First : fragment.Materials.Value[index];

        protected override void Put(MaterialMap material)
        {
            var materials = fragment.Materials.Value;
            materials[index] = material with { Key = materials[index].Key };
            fragment.Materials.Value = materials;
        }
    }
}
