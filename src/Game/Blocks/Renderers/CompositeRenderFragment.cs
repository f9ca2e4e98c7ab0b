namespace Rollendra.Game.Blocks;

/// <summary>
/// The materials of a placed group: those that its inner blocks show. Its places are known by the names that the group's definition has
/// for them. A level stores one material for each name, and over that those of each offered value. What this can't tell isn't shown.
/// </summary>
public sealed class CompositeRenderFragment : RendererBase
{
    /// <summary>Shows the level's own materials inside the group too.</summary>
    public bool preloadMaterials;

    private readonly Dictionary<Target, Entry> places = [];
    private bool isLoaded;

    /// <summary>Also those of blocks that lie below others. The group has no names for them, but may offer them.</summary>
    protected override IEnumerable<Holder> Holders => places.Values;

    private IEnumerable<List<Entry>> PlacesByName => map.Values.Select(holders => holders.ConvertAll(holder => (Entry)holder));

    /// <summary>Then the level stores its colors with the group round it.</summary>
    private bool IsInGroup => Transform.Parent?.GetComponentInParent<CompositeRenderFragment>() is not null;

    protected override void Setup() { }

    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        // Once restyled, the inner blocks no longer show the names by which their materials are known.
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

    /// <summary>Where the level lacks what was picked for an offered value, each place shows what the group has for it.</summary>
    public void ShowInsteadOfMissing()
    {
        foreach (var place in places.Values) place.ShowInsteadOfMissing();
    }

    /// <summary>Instead of a missing pick, its places showed what the group round this one had for them.</summary>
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

    /// <summary>Shows what a level has stored for an offered value. Where two texts mean one place, the innermost block's holds.</summary>
    public void ShowStored(ExposedAttribute offered, MaterialMap[] texts)
    {
        var reached = texts.SelectMany(text => ReachedBy(text, PlacesOf(offered, text.Key)), (text, entry) => (text, entry));
        foreach (var (text, entry) in reached.OrderBy(item => item.entry.Order)) entry.Place.Show(text);
    }

    /// <summary>
    /// Leaves only what the level can store, after an author has painted. Some places are told by an offered value. All others of a name
    /// show what the group has for it; where none does any more, the group takes what the first of them shows.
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
    /// One text for all blocks of an offered value. Where they differ it says nothing, and so keeps that. It also tells what was painted
    /// without it: the definition may get other materials.
    /// </summary>
    public string? Serialize(ExposedAttribute offered) => Write(ToldBy(offered)
        .Where(entry => entry.Shown.Name != entry.Shown.Key
            || entry.Places.Exists(place => !place.IsSeen || place.First.Name != entry.Shown.Key))
        .Select(entry => entry.Shown));

    /// <summary>
    /// What one text can tell for all blocks of an offered value, by the names that the first of them has, and the places that it reaches.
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

                // Opened with the text, the group must look as it does now.
                var isTrue = IsFound(text) && reached.TrueForAll(entry => IsSame(entry.Place.Seen, text))
                    && meant.Except(reached).All(entry => entry.Place.IsSeen);

                // What a group within has from this one needs no text.
                var isNeeded = reached.Exists(entry => !entry.Place.IsSeen) || reached.TrueForAll(entry => entry.Own is null);
                if (!isTrue || !isNeeded) continue;
                yield return (text, reached.ConvertAll(entry => entry.Place));
                break;
            }
        }

        // A group's own material stays without a text. With one, the level's of the same name would take its place.
        bool IsFound(MaterialMap place) =>
            place.Missing is not null || ReferenceEquals(materialManager?.GetMaterial(place.Name), place.Material);

        // What is seen instead of a missing material may differ from block to block.
        static bool IsSame(MaterialMap a, MaterialMap b) => a.IsSameAs(b) || (a.Missing is not null && a.Missing == b.Missing);
    }

    /// <summary>The places that the blocks of an offered value know by a name.</summary>
    private List<OfferedPlace> PlacesOf(ExposedAttribute offered, string key)
    {
        var inner = offered.Inner.ToHashSet();
        var blocks = GetComponentsInChildren<RendererBase>().FindAll(block => inner.Contains(block.Materials));
        return blocks.SelectMany((block, order) => block.TargetsOf(key).Where(entry => places.ContainsKey(entry.Target))
            .Select(entry => new OfferedPlace(places[entry.Target], entry.Own, order))).ToList();
    }

    /// <summary>
    /// Which of the places of a name take what is stored for it. Levels also store what an offered group has by itself, and this one may
    /// have been painted over that: then it stays so. But what all of them had at first is only stored if somebody picked it again.
    /// </summary>
    private static List<OfferedPlace> ReachedBy(MaterialMap text, List<OfferedPlace> meant)
    {
        var others = meant.FindAll(entry => entry.Own?.IsSameAs(text) != true);
        return others.Count == 0 && text.Name == text.Key ? meant : others;
    }

    /// <summary>For a block that got other parts. The group has no names for their places, but may offer them.</summary>
    public void TakeNewPlaces(RendererFragment block)
    {
        foreach (var place in block.Materials.Value.Select(material => new Entry(block, material))) places.TryAdd(place.Target, place);
        Settle();
    }

    public override IEnumerable<(Target Target, MaterialMap? Own)> TargetsOf(string key) =>
        map.GetValueOrDefault(key, []).Select(place => (((Entry)place).Target, (MaterialMap?)place.Given));

    private void Collect()
    {
        // A model below has named its places before its own colors were read.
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

    /// <param name="Own">What a group within has for it by itself.</param>
    /// <param name="Order">Outer blocks come first.</param>
    private readonly record struct OfferedPlace(Entry Place, MaterialMap? Own, int Order);

    private sealed class Entry(RendererFragment fragment, MaterialMap first) : Holder(fragment, first)
    {
        public Target Target => new(fragment, First.Key);

        /// <summary>What the group has for it, or what was picked over that for an offered value.</summary>
        public MaterialMap Seen => fragment.At(First.Key) ?? Given;

        /// <summary>By its name if it was deleted: the block may show something else by then, but keeps that.</summary>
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
