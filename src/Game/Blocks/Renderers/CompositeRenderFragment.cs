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

    private IEnumerable<Entry> Places => map.Values.SelectMany(holders => holders).Cast<Entry>();

    private void Collect()
    {
        var within = Groups(Transform).SelectMany(group => group.Places).ToDictionary(place => place.Target);
        foreach (var fragment in getRendererFragments(Transform, ignoreFirst: true))
        {
            var materials = fragment.Materials.Value;
            for (var i = 0; i < materials.Length; i++)
                AddHolder(new Entry(fragment, i, materials[i], within.GetValueOrDefault((fragment, i))));
        }
    }

    /// <summary>The topmost groups below a transform.</summary>
    private static IEnumerable<CompositeRenderFragment> Groups(Transform transform)
    {
        for (var i = 0; i < transform.ChildCount; i++)
        {
            var child = transform.GetChild(i);
            if (child.GetComponent<CompositeRenderFragment>() is { } group) yield return group;
            else foreach (var below in Groups(child)) yield return below;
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

    /// <param name="inner">The same place in a group within this one.</param>
    private sealed class Entry(RendererFragment fragment, int index, MaterialMap first, Entry? inner) : Holder(fragment, first)
    {
        public (RendererFragment Fragment, int Index) Target => (fragment, index);

        /// <summary>What the group has for it, or what was picked over that for an offered value.</summary>
        public override MaterialMap Seen => fragment.Materials.Value[index];

        /// <summary>The blocks are the first to leave out what was deleted, and keep its name.</summary>
        public override bool IsSeen => Given.Material.IsAlive ? Given.IsSameAs(Seen) : Given.Name == Seen.Name;

        public override MaterialMap WithoutChoice(MaterialProvider? levelMaterials) => First.Material.IsAlive ? First : Seen;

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
            inner?.Follow(materials[index], material);
            materials[index] = material with { Key = materials[index].Key };
            fragment.Materials.Value = materials;
        }

        /// <summary>A group that was seen goes on being so: the one round it may offer its materials, or be unpacked.</summary>
        private void Follow(MaterialMap seen, MaterialMap next)
        {
            inner?.Follow(seen, next);
            if (Given.IsSameAs(seen)) Given = next;
        }
    }
}
