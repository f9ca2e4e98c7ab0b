namespace Rollendra.Game.Blocks;

/// <summary>
/// The materials of a placed group, which its inner blocks show. The place of a material is named after the material that the group's
/// definition has there. A level stores one material for each name, and may override it with the materials of offered attributes.
/// Whatever can't be stored in this way isn't shown.
/// </summary>
public sealed class CompositeRenderFragment : RendererBase
{
    /// <summary>Shows the level's own materials inside the group too.</summary>
    public bool preloadMaterials;

    private readonly Dictionary<Target, GroupPlace> places = [];
    private bool isLoaded;

    /// <summary>Includes the places of blocks that are below other blocks. The group has no names for these, but may offer them.</summary>
    protected override IEnumerable<Holder> Holders => places.Values;

    private IEnumerable<List<GroupPlace>> PlacesByName => map.Values.Select(holders => holders.ConvertAll(holder => (GroupPlace)holder));

    /// <summary>Whether another group contains this one. The level then stores this group's materials with the outer group.</summary>
    private bool IsInGroup => Transform.Parent?.GetComponentInParent<CompositeRenderFragment>() is not null;

    protected override void Setup() { }

    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        // Must happen before any material is replaced, since the places are named after the original materials.
        if (map.Count == 0) CollectPlaces();
        if (preloadMaterials) UseLevelMaterials();
        var found = base.Load(attributes);

        // What is shown now are the group's own materials. Those of offered attributes are loaded later.
        foreach (var place in places.Values) place.Assigned = place.Shown;
        return found;
    }

    public override void OnLoaded()
    {
        base.OnLoaded();
        isLoaded = true;
    }

    public override void ReplaceDeleted()
    {
        base.ReplaceDeleted();
        ShowSubstitutes();
    }

    /// <summary>If a material was chosen for an offered attribute but the level lacks it, its places show the group's material.</summary>
    public void ShowSubstitutes()
    {
        foreach (var place in places.Values) place.ShowSubstitute();
    }

    /// <summary>Also keeps the materials that the outer group showed in place of missing ones.</summary>
    public override void KeepSubstitutes()
    {
        base.KeepSubstitutes();
        foreach (var place in places.Values)
        {
            var shown = place.Shown;
            var isSubstituteOfOuterGroup = shown.Missing is not null && !ReferenceEquals(shown.Material, place.Assigned.Material);
            if (isSubstituteOfOuterGroup) place.Show(shown with { Missing = null });
        }

        ResetUnstorable();
    }

    protected override MaterialMap[] GetMaterials() => [.. map.Keys.Zip(PlacesByName, MaterialOf)];

    /// <summary>The group's material for a name. If possible, it is taken from a place where no offered attribute covers it.</summary>
    private static MaterialMap MaterialOf(string name, List<GroupPlace> placesOfName)
    {
        var best = placesOfName.Find(place => place.ShowsAssigned) ?? placesOfName[0];
        return best.Shown with { Key = name };
    }

    protected override void SetMaterials(MaterialMap[] materials)
    {
        var isInGroup = IsInGroup;
        foreach (var material in materials)
            foreach (var place in map.GetValueOrDefault(material.Key, []).Cast<GroupPlace>())
            {
                // An outer group only covers the materials of this one, which keeps them.
                place.Show(material);
                if (!isInGroup) place.Assigned = material;
            }

        ResetUnstorable();
    }

    /// <summary>Shows the materials that a level has stored for an offered attribute.</summary>
    public void ShowStored(ExposedAttribute offered, MaterialMap[] materials)
    {
        var targets = new List<(OfferedPlace OfferedPlace, MaterialMap Material)>();
        foreach (var material in materials)
            foreach (var place in PlacesThatTake(material, OfferedPlaces(offered, material.Key))) targets.Add((place, material));

        // Inner blocks come last, so that theirs is shown if two materials are meant for the same place.
        foreach (var (offeredPlace, material) in targets.OrderBy(target => target.OfferedPlace.Order)) offeredPlace.Place.Show(material);
    }

    /// <summary>
    /// Called after an author has changed materials: resets what the level can't store. Some places are stored with an offered attribute.
    /// All other places of one name must show the same, which is the group's material for that name. If none of them shows it any more, the
    /// group takes over the material of the first.
    /// </summary>
    public void ResetUnstorable()
    {
        if (!isLoaded || IsInGroup) return;

        var connector = GetComponent<ConnectorFragment>();
        connector?.HasChangedMaterials = true;
        var offered = connector?.OfferedMaterials ?? [];
        var storedWithOffered = offered.SelectMany(StorableMaterials).SelectMany(entry => entry.Places).ToHashSet();
        foreach (var placesOfName in PlacesByName)
        {
            var others = placesOfName.FindAll(place => !storedWithOffered.Contains(place));
            if (others.Count == 0 || others.Exists(place => place.ShowsAssigned)) continue;
            foreach (var place in placesOfName) place.Assigned = others[0].Shown;
        }

        foreach (var place in places.Values)
            if (!storedWithOffered.Contains(place)) place.Show(place.Assigned);
        ShowSubstitutes();
        foreach (var group in GetComponentsInChildren<CompositeRenderFragment>()) group.Materials.TriggerOnValueChanged();
    }

    /// <summary>
    /// One text for all blocks of an offered attribute. Materials in which the blocks differ are left out, so that they stay different.
    /// Materials that were chosen for the group itself are included, since its definition may get others later.
    /// </summary>
    public string? Serialize(ExposedAttribute offered)
    {
        return WriteChoices(StorableMaterials(offered).Where(IsChosen).Select(entry => entry.Material));

        // If a material has the same name as its place, it may simply be the original one, which nobody chose.
        static bool IsChosen((MaterialMap Material, List<GroupPlace> Places) entry)
        {
            var placeName = entry.Material.Key;
            return entry.Material.Name != placeName
                || entry.Places.Exists(place => !place.ShowsAssigned || place.Original.Name != placeName);
        }
    }

    /// <summary>
    /// The materials that one text can store for all blocks of an offered attribute, each with the places that will show it. The keys are
    /// the names that the first of these blocks has for its places.
    /// </summary>
    private IEnumerable<(MaterialMap Material, List<GroupPlace> Places)> StorableMaterials(ExposedAttribute offered)
    {
        foreach (var (key, _, _) in ((RendererBase)offered.Transform).Materials.Value)
        {
            var candidates = OfferedPlaces(offered, key);
            if (candidates.Count == 0) continue;

            // The first of the two that can be stored is taken. Only the places of inner groups have both.
            var first = candidates[0];
            foreach (var material in new[] { first.InnerGroupMaterial, first.Place.Shown }.OfType<MaterialMap>())
            {
                var stored = material with { Key = key };
                var takers = PlacesThatTake(stored, candidates);

                // When the group is loaded with this text, it must look as it does now.
                var looksTheSame = IsFound(stored) && takers.TrueForAll(taker => IsSame(taker.Place.Shown, stored))
                    && candidates.Except(takers).All(other => other.Place.ShowsAssigned);

                // If an inner group just shows this group's material, no text is needed.
                var isNeeded = takers.Exists(taker => !taker.Place.ShowsAssigned)
                    || takers.TrueForAll(taker => taker.InnerGroupMaterial is null);
                if (!looksTheSame || !isNeeded) continue;
                yield return (stored, takers.ConvertAll(taker => taker.Place));
                break;
            }
        }

        // A material from the group's own resources can't be stored, since loading looks for its name among the level's materials.
        bool IsFound(MaterialMap material) =>
            material.Missing is not null || ReferenceEquals(materialManager?.GetMaterial(material.Name), material.Material);

        // If the same material is missing in both, they count as the same, even if the blocks show different ones instead.
        static bool IsSame(MaterialMap a, MaterialMap b) => a.IsSameAs(b) || (a.Missing is not null && a.Missing == b.Missing);
    }

    /// <summary>All places that have the given name in the blocks of an offered attribute.</summary>
    private List<OfferedPlace> OfferedPlaces(ExposedAttribute offered, string key)
    {
        var inner = offered.Inner.ToHashSet();
        var blocks = GetComponentsInChildren<RendererBase>().FindAll(block => inner.Contains(block.Materials));
        var found = new List<OfferedPlace>();
        foreach (var (order, block) in blocks.Index())
            foreach (var (target, groupMaterial) in block.TargetsOf(key))
                if (places.TryGetValue(target, out var place)) found.Add(new OfferedPlace(place, groupMaterial, order));
        return found;
    }

    /// <summary>
    /// Which places of a name get the material that is stored for it. An inner group's place is left out if that group has the same
    /// material itself: this group may show another one over it, which stays. If that leaves no place and the material is the original one,
    /// all places get it, because the original is only stored if somebody chose it again.
    /// </summary>
    private static List<OfferedPlace> PlacesThatTake(MaterialMap stored, List<OfferedPlace> candidates)
    {
        var takers = candidates.FindAll(place => place.InnerGroupMaterial is null || !place.InnerGroupMaterial.IsSameAs(stored));
        var isOriginal = stored.Name == stored.Key;
        return takers.Count == 0 && isOriginal ? candidates : takers;
    }

    /// <summary>For a block whose parts were replaced. The group has no names for the new parts' places, but may offer them.</summary>
    public void TakeNewPlaces(RendererFragment block)
    {
        foreach (var material in block.Materials.Value)
        {
            var place = new GroupPlace(block, material);
            places.TryAdd(place.Target, place);
        }

        ResetUnstorable();
    }

    public override IEnumerable<(Target Target, MaterialMap? GroupMaterial)> TargetsOf(string key) =>
        map.GetValueOrDefault(key, []).Select(place => (((GroupPlace)place).Target, (MaterialMap?)place.Assigned));

    /// <summary>Finds all places in the group where a block shows a material.</summary>
    private void CollectPlaces()
    {
        // A model in the group may have added its places before its own materials were loaded, so all are collected again.
        places.Clear();
        var topmostBlocks = getRendererFragments(Transform, ignoreFirst: true).ToHashSet();
        foreach (var block in GetComponentsInChildren<RendererFragment>(includeInactive: true))
            foreach (var material in block.Materials.Value)
            {
                var place = new GroupPlace(block, material);
                places[place.Target] = place;
                if (topmostBlocks.Contains(block)) AddHolder(place);
            }
    }

    /// <summary>The transform's own renderer fragment or, if it has none, the topmost ones below it.</summary>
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

    /// <param name="InnerGroupMaterial">The material that an inner group itself has for the place; null for a single block.</param>
    /// <param name="Order">Outer blocks come first.</param>
    private readonly record struct OfferedPlace(GroupPlace Place, MaterialMap? InnerGroupMaterial, int Order);

    private sealed class GroupPlace(RendererFragment fragment, MaterialMap original) : Holder(fragment, original)
    {
        public Target Target => new(fragment, Original.Key);

        /// <summary>The material that is shown: the group's, or one that was chosen for an offered attribute.</summary>
        public MaterialMap Shown => fragment.MaterialAt(Original.Key) ?? Assigned;

        /// <summary>Whether the group's material is shown. A deleted one is compared by the name, which the block remembers.</summary>
        public bool ShowsAssigned => Assigned.Material.IsAlive ? Assigned.IsSameAs(Shown) : Assigned.Name == Shown.Name;

        public override MaterialMap DefaultMaterial(MaterialProvider? levelMaterials) => Original.Material.IsAlive ? Original : Shown;

        public void Show(MaterialMap material)
        {
            if (!Shown.IsSameAs(material)) fragment.Materials.Value = [material with { Key = Original.Key }];
        }

        public override void Replace(MaterialMap material)
        {
            var wasShown = ShowsAssigned;
            Assigned = material;
            if (wasShown) Show(material);
            else ShowSubstitute();
        }

        public void ShowSubstitute()
        {
            if (Shown.Missing is { } missingName) Show(Assigned with { Missing = missingName });
        }
    }
}
