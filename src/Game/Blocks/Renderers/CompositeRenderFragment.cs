namespace Rollendra.Game.Blocks;

/// <summary>The materials of a placed group: those that its inner blocks show.</summary>
public sealed class CompositeRenderFragment : RendererBase
{
    /// <summary>Shows the level's own materials inside the group too.</summary>
    public bool preloadMaterials;

    private bool isLoaded;

    private IEnumerable<Entry> Places => map.Values.SelectMany(holders => holders).Cast<Entry>();

    protected override void Setup() { }

    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        // Once restyled, the inner blocks no longer show the names by which their materials are known.
        if (map.Count == 0) Collect();
        if (preloadMaterials) UseLevelMaterials();
        return base.Load(attributes);
    }

    public override void OnLoaded()
    {
        base.OnLoaded();
        isLoaded = true;
    }

    public override void LeaveOutDeleted()
    {
        base.LeaveOutDeleted();
        ShowInsteadOfMissing();
    }

    /// <summary>Where the level lacks what was picked for an offered value, each place shows what the group has for it.</summary>
    public void ShowInsteadOfMissing()
    {
        foreach (var place in Places) place.ShowInsteadOfMissing();
    }

    /// <summary>What blocks show where nothing else was picked for them.</summary>
    /// <param name="blocks">Their materials.</param>
    public MaterialMap[] GivenTo(IBlockAttribute[] blocks)
    {
        var meant = blocks.ToHashSet();
        return [.. Places.Where(place => meant.Contains(place.Target.Fragment.Materials))
            .Select(place => place.Given with { Key = place.Seen.Key })];
    }

    /// <summary>For a group that is unpacked: the groups within it go on with the materials that it was given.</summary>
    public void PassOn()
    {
        var places = Places.ToDictionary(place => place.Target);
        var groups = GetComponentsInChildren<CompositeRenderFragment>(includeInactive: true);
        foreach (var inner in groups.SelectMany(group => group.Places))
            if (places.TryGetValue(inner.Target, out var place)) inner.Follow(place);

        groups.ForEach(group => group.PreferSeen());
    }

    /// <summary>A group stores one material for each name: rather one that is seen than one over which another was picked.</summary>
    private void PreferSeen()
    {
        foreach (var places in map.Values.Select(holders => holders.ConvertAll(holder => (Entry)holder)))
            if (places.Find(place => place.IsSeen) is { } seen)
                foreach (var hidden in places.Where(place => !place.IsSeen)) hidden.TakeOver(seen.Given);
    }

    /// <summary>
    /// What was picked for an offered value is stored with that. Once an author paints a part of it, one value can't tell the parts apart:
    /// they are the group's own from then on. A stored level opens as it was saved.
    /// </summary>
    protected override void SetMaterials(MaterialMap[] materials)
    {
        var parts = isLoaded ? PickedWith(materials) : [];

        // First of all, so that a part can be given once more what it had before the pick.
        parts.ForEach(part => part.TakeOver(part.Seen));
        base.SetMaterials(materials);
        parts.ForEach(part => part.TakeOver(part.Seen));
    }

    /// <summary>The places, here and in the groups within, that show what the materials will cover.</summary>
    private List<Entry> PickedWith(MaterialMap[] materials)
    {
        var covered = materials.SelectMany(material => map.GetValueOrDefault(material.Key, [])).Cast<Entry>();
        return covered.FirstOrDefault(place => !place.IsSeen) is { Seen: var picked }
            ? [.. GetComponentsInChildren<CompositeRenderFragment>().SelectMany(group => group.PlacesWith(picked))]
            : [];
    }

    /// <summary>Only where all places of a name show it: a group stores one material for each name.</summary>
    private IEnumerable<Entry> PlacesWith(MaterialMap seen) => map.Values.Select(holders => holders.Cast<Entry>())
        .Where(places => places.All(place => place.Seen.IsSameAs(seen))).SelectMany(places => places);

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
        public (RendererFragment Fragment, int Index) Target => (fragment, index);

        /// <summary>What the group has for it, or what was picked over that for an offered value.</summary>
        public MaterialMap Seen => fragment.Materials.Value[index];

        /// <summary>By its name if it was deleted: the block may show something else by then, but keeps that.</summary>
        public bool IsSeen => Given.Material.IsAlive ? Given.IsSameAs(Seen) : Given.Name == Seen.Name;

        public override MaterialMap WithoutChoice(MaterialProvider? levelMaterials) => First.Material.IsAlive ? First : Seen;

        public void TakeOver(MaterialMap material) => Given = material;

        /// <param name="outer">The same place in the group round this one, which found there what this one gave or what was picked.</param>
        public void Follow(Entry outer)
        {
            if (!IsSeen && Given.Name == outer.First.Name) Given = outer.Given;
        }

        public override void Replace(MaterialMap next)
        {
            var isSeen = IsSeen;
            Given = next;
            if (isSeen) Put(next);
            else ShowInsteadOfMissing();
        }

        public void ShowInsteadOfMissing()
        {
            if (Seen.Missing is { } picked) Put(Given with { Missing = picked });
        }

        protected override void Put(MaterialMap material)
        {
            var materials = fragment.Materials.Value;
            materials[index] = material with { Key = materials[index].Key };
            fragment.Materials.Value = materials;
        }
    }
}
