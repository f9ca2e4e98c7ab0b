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

    private readonly Dictionary<Target, Entry> places = [];
    private bool isLoaded;

    /// <summary>Includes the places of blocks that are below other blocks. The group has no names for these, but may offer them.</summary>
    protected override IEnumerable<Holder> Holders => places.Values;

    private IEnumerable<List<Entry>> PlacesByName => map.Values.Select(holders => holders.ConvertAll(holder => (Entry)holder));

    /// <summary>Whether another group contains this one. The level then stores this group's materials with the outer group.</summary>
    private bool IsInGroup => Transform.Parent?.GetComponentInParent<CompositeRenderFragment>() is not null;

    protected override void Setup() { }

    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        // Must happen before any material is replaced, since the places are named after the original materials.
        if (map.Count == 0) Collect();
        if (preloadMaterials) UseLevelMaterials();
        var found = base.Load(attributes);
        foreach (var place in places.Values) place.Given = place.Seen;
        return found;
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

    /// <summary>If a material was chosen for an offered attribute but the level lacks it, its places show the group's material.</summary>
    public void ShowInsteadOfMissing()
    {
        foreach (var place in places.Values) place.ShowInsteadOfMissing();
    }

    /// <summary>Also keeps the materials that the outer group showed in place of missing ones.</summary>
    public override void KeepWhatIsShownInstead()
    {
        base.KeepWhatIsShownInstead();
        foreach (var place in places.Values)
            if (place.Seen is { Missing: not null } seen && !ReferenceEquals(seen.Material, place.Given.Material))
                place.Show(seen with { Missing = null });
        Settle();
    }

    protected override MaterialMap[] GetMaterials() => [.. map.Keys.Zip(
        PlacesByName, (key, places) => (places.Find(place => place.IsSeen) ?? places[0]).Seen with { Key = key })];

    protected override void SetMaterials(MaterialMap[] materials)
    {
        var isInGroup = IsInGroup;
        foreach (var material in materials)
            foreach (var place in map.GetValueOrDefault(material.Key, []).Cast<Entry>())
            {
                place.Show(material);
                if (!isInGroup) place.Given = material;
            }

        Settle();
    }

    /// <summary>Shows what a level has stored for an offered attribute. If two texts mean the same place, the inner block's wins.</summary>
    public void ShowStored(ExposedAttribute offered, MaterialMap[] texts)
    {
        var reached = texts.SelectMany(text => ReachedBy(text, PlacesOf(offered, text.Key)), (text, entry) => (text, entry));
        foreach (var (text, entry) in reached.OrderBy(item => item.entry.Order)) entry.Place.Show(text);
    }

    /// <summary>
    /// Called after an author has changed materials: resets what the level can't store. Some places are stored with an offered attribute.
    /// All other places of one name must show the same, which is the group's material for that name. If none of them shows it any more, the
    /// group takes over the material of the first.
    /// </summary>
    public void Settle()
    {
        if (!isLoaded || IsInGroup) return;

        var connector = GetComponent<ConnectorFragment>();
        connector?.IsPainted = true;
        var offered = connector?.OfferedMaterials ?? [];
        var told = offered.SelectMany(ToldBy).SelectMany(entry => entry.Places).ToHashSet();
        foreach (var named in PlacesByName)
        {
            var others = named.FindAll(place => !told.Contains(place));
            if (others.Count > 0 && !others.Exists(place => place.IsSeen)) named.ForEach(place => place.Given = others[0].Seen);
        }

        foreach (var place in places.Values)
            if (!told.Contains(place)) place.Show(place.Given);
        ShowInsteadOfMissing();
        foreach (var group in GetComponentsInChildren<CompositeRenderFragment>()) group.Materials.TriggerOnValueChanged();
    }

    /// <summary>
    /// One text for all blocks of an offered attribute. Materials in which the blocks differ are left out, so that they stay different.
    /// Materials that were chosen for the group itself are included, since its definition may get others later.
    /// </summary>
    public string? Serialize(ExposedAttribute offered) => Write(ToldBy(offered)
        .Where(entry => entry.Shown.Name != entry.Shown.Key
            || entry.Places.Exists(place => !place.IsSeen || place.First.Name != entry.Shown.Key))
        .Select(entry => entry.Shown));

    /// <summary>
    /// The materials that one text can store for all blocks of an offered attribute, each with the places that will show it. The keys are
    /// the names that the first of these blocks has for its places.
    /// </summary>
    private IEnumerable<(MaterialMap Shown, List<Entry> Places)> ToldBy(ExposedAttribute offered)
    {
        foreach (var (key, _, _) in ((RendererBase)offered.Transform).Materials.Value)
        {
            var meant = PlacesOf(offered, key);
            if (meant is not [var first, ..]) continue;
            foreach (var material in new[] { first.Own, first.Place.Seen }.OfType<MaterialMap>())
            {
                var text = material with { Key = key };
                var reached = ReachedBy(text, meant);

                // When the group is loaded with this text, it must look as it does now.
                var isTrue = IsFound(text) && reached.TrueForAll(entry => IsSame(entry.Place.Seen, text))
                    && meant.Except(reached).All(entry => entry.Place.IsSeen);

                // If an inner group just shows this group's material, no text is needed.
                var isNeeded = reached.Exists(entry => !entry.Place.IsSeen) || reached.TrueForAll(entry => entry.Own is null);
                if (!isTrue || !isNeeded) continue;
                yield return (text, reached.ConvertAll(entry => entry.Place));
                break;
            }
        }

        // A material from the group's own resources can't be stored, since loading looks for its name among the level's materials.
        bool IsFound(MaterialMap place) =>
            place.Missing is not null || ReferenceEquals(materialManager?.GetMaterial(place.Name), place.Material);

        // If the same material is missing in both, they count as the same, even if the blocks show different ones instead.
        static bool IsSame(MaterialMap a, MaterialMap b) => a.IsSameAs(b) || (a.Missing is not null && a.Missing == b.Missing);
    }

    /// <summary>All places that have the given name in the blocks of an offered attribute.</summary>
    private List<OfferedPlace> PlacesOf(ExposedAttribute offered, string key)
    {
        var inner = offered.Inner.ToHashSet();
        var blocks = GetComponentsInChildren<RendererBase>().FindAll(block => inner.Contains(block.Materials));
        return blocks.SelectMany((block, order) => block.TargetsOf(key).Where(entry => places.ContainsKey(entry.Target))
            .Select(entry => new OfferedPlace(places[entry.Target], entry.Own, order))).ToList();
    }

    /// <summary>
    /// Which places of a name get the material that is stored for it. An inner group's place is left out if that group has the same
    /// material itself: this group may show another one over it, which stays. If that leaves no place and the material is the original one,
    /// all places get it, because the original is only stored if somebody chose it again.
    /// </summary>
    private static List<OfferedPlace> ReachedBy(MaterialMap text, List<OfferedPlace> meant)
    {
        var others = meant.FindAll(entry => entry.Own?.IsSameAs(text) != true);
        return others.Count == 0 && text.Name == text.Key ? meant : others;
    }

    /// <summary>For a block whose parts were replaced. The group has no names for the new parts' places, but may offer them.</summary>
    public void TakeNewPlaces(RendererFragment block)
    {
        foreach (var place in block.Materials.Value.Select(material => new Entry(block, material))) places.TryAdd(place.Target, place);
        Settle();
    }

    public override IEnumerable<(Target Target, MaterialMap? Own)> TargetsOf(string key) =>
        map.GetValueOrDefault(key, []).Select(place => (((Entry)place).Target, (MaterialMap?)place.Given));

    private void Collect()
    {
        // A model in the group may have added its places before its own materials were loaded, so all are collected again.
        places.Clear();
        var named = getRendererFragments(Transform, ignoreFirst: true).ToHashSet();
        foreach (var block in GetComponentsInChildren<RendererFragment>(includeInactive: true))
            foreach (var material in block.Materials.Value)
            {
                var place = new Entry(block, material);
                places[place.Target] = place;
                if (named.Contains(block)) AddHolder(place);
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

    /// <param name="Own">The material that an inner group itself has for the place; null for a single block.</param>
    /// <param name="Order">Outer blocks come first.</param>
    private readonly record struct OfferedPlace(Entry Place, MaterialMap? Own, int Order);

    private sealed class Entry(RendererFragment fragment, MaterialMap first) : Holder(fragment, first)
    {
        public Target Target => new(fragment, First.Key);

        /// <summary>The material that is shown: the group's, or one that was chosen for an offered attribute.</summary>
        public MaterialMap Seen => fragment.At(First.Key) ?? Given;

        /// <summary>Whether the group's material is shown. A deleted one is compared by the name, which the block remembers.</summary>
        public bool IsSeen => Given.Material.IsAlive ? Given.IsSameAs(Seen) : Given.Name == Seen.Name;

        public override MaterialMap WithoutChoice(MaterialProvider? levelMaterials) => First.Material.IsAlive ? First : Seen;

        public void Show(MaterialMap material)
        {
            if (!Seen.IsSameAs(material)) fragment.Materials.Value = [material with { Key = First.Key }];
        }

        public override void Replace(MaterialMap next)
        {
            var isSeen = IsSeen;
            Given = next;
            if (isSeen) Show(next);
            else ShowInsteadOfMissing();
        }

        public void ShowInsteadOfMissing()
        {
            if (Seen.Missing is { } picked) Show(Given with { Missing = picked });
        }
    }
}
