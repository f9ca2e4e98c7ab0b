namespace Rollendra.Game.Blocks;

/// <summary>
/// The materials of a placed group, which its inner blocks show. The slot of a material is named after the material that the group's
/// definition has there. A level stores one material for each name, and may override it with the materials of offered attributes.
/// Whatever can't be stored in this way isn't shown.
/// </summary>
public sealed class CompositeRenderFragment : RendererBase
{
    /// <summary>Shows the level's own materials inside the group too.</summary>
    public bool preloadMaterials;

    private readonly Dictionary<Target, GroupSlot> slots = [];
    private bool isLoaded;

    /// <summary>Includes the slots of blocks that are below other blocks. The group has no names for these, but may offer them.</summary>
    protected override IEnumerable<MaterialSlot> Slots => slots.Values;

    private IEnumerable<List<GroupSlot>> SlotsByName => map.Values.Select(sameNamed => sameNamed.ConvertAll(slot => (GroupSlot)slot));

    /// <summary>Whether another group contains this one. The level then stores this group's materials with the outer group.</summary>
    private bool IsInGroup => Transform.Parent?.GetComponentInParent<CompositeRenderFragment>() is not null;

    protected override void Setup() { }

    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        // Must happen before any material is replaced, since the slots are named after the original materials.
        if (map.Count == 0) CollectSlots();
        if (preloadMaterials) UseLevelMaterials();
        var found = base.Load(attributes);

        // What is shown now are the group's own materials. Those of offered attributes are loaded later.
        foreach (var slot in slots.Values) slot.Assigned = slot.Shown;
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

    /// <summary>If a material was chosen for an offered attribute but the level lacks it, its slots show the group's material.</summary>
    public void ShowSubstitutes()
    {
        foreach (var slot in slots.Values) slot.ShowSubstitute();
    }

    /// <summary>Also keeps the materials that the outer group showed in place of missing ones.</summary>
    public override void KeepSubstitutes()
    {
        base.KeepSubstitutes();
        foreach (var slot in slots.Values)
        {
            var shown = slot.Shown;
            var isSubstituteOfOuterGroup = shown.Missing is not null && !ReferenceEquals(shown.Material, slot.Assigned.Material);
            if (isSubstituteOfOuterGroup) slot.Show(shown with { Missing = null });
        }

        ResetUnstorable();
    }

    protected override MaterialMap[] GetMaterials() => [.. map.Keys.Zip(SlotsByName, MaterialOf)];

    /// <summary>The group's material for a name. If possible, it is taken from a slot where no offered attribute covers it.</summary>
    private static MaterialMap MaterialOf(string name, List<GroupSlot> slotsOfName)
    {
        var best = slotsOfName.Find(slot => slot.ShowsAssigned) ?? slotsOfName[0];
        return best.Shown with { Key = name };
    }

    /// <summary>Shows each material in all slots of its name.</summary>
    protected override void SetMaterials(MaterialMap[] materials)
    {
        var isInGroup = IsInGroup;
        foreach (var material in materials)
            foreach (var slot in map.GetValueOrDefault(material.Key, []).Cast<GroupSlot>())
            {
                // An outer group only covers the materials of this one, which keeps them.
                slot.Show(material);
                if (!isInGroup) slot.Assigned = material;
            }

        ResetUnstorable();
    }

    /// <summary>Shows the materials that a level has stored for an offered attribute.</summary>
    public void ShowStored(ExposedAttribute offered, MaterialMap[] materials)
    {
        var targets = new List<(OfferedSlot OfferedSlot, MaterialMap Material)>();
        foreach (var material in materials)
            foreach (var slot in SlotsThatTake(material, OfferedSlots(offered, material.Key))) targets.Add((slot, material));

        // Inner blocks come last, so that theirs is shown if two materials are meant for the same slot.
        foreach (var (offeredSlot, material) in targets.OrderBy(target => target.OfferedSlot.Order)) offeredSlot.Slot.Show(material);
    }

    /// <summary>
    /// Called after an author has changed materials: resets what the level can't store. Some slots are stored with an offered attribute.
    /// All other slots of one name must show the same, which is the group's material for that name. If none of them shows it any more, the
    /// group takes over the material of the first.
    /// </summary>
    public void ResetUnstorable()
    {
        if (!isLoaded || IsInGroup) return;

        var connector = GetComponent<ConnectorFragment>();
        connector?.HasChangedMaterials = true;
        var offered = connector?.OfferedMaterials ?? [];
        var storedWithOffered = offered.SelectMany(StorableMaterials).SelectMany(entry => entry.Slots).ToHashSet();
        foreach (var slotsOfName in SlotsByName)
        {
            var others = slotsOfName.FindAll(slot => !storedWithOffered.Contains(slot));
            if (others.Count == 0 || others.Exists(slot => slot.ShowsAssigned)) continue;
            foreach (var slot in slotsOfName) slot.Assigned = others[0].Shown;
        }

        foreach (var slot in slots.Values)
            if (!storedWithOffered.Contains(slot)) slot.Show(slot.Assigned);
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

        // If a material has the same name as its slot, it may simply be the original one, which nobody chose.
        static bool IsChosen((MaterialMap Material, List<GroupSlot> Slots) entry)
        {
            var slotName = entry.Material.Key;
            return entry.Material.Name != slotName
                || entry.Slots.Exists(slot => !slot.ShowsAssigned || slot.Original.Name != slotName);
        }
    }

    /// <summary>
    /// The materials that one text can store for all blocks of an offered attribute, each with the slots that will show it. The keys are
    /// the names that the first of these blocks has for its slots.
    /// </summary>
    private IEnumerable<(MaterialMap Material, List<GroupSlot> Slots)> StorableMaterials(ExposedAttribute offered)
    {
        foreach (var (key, _, _) in ((RendererBase)offered.Transform).Materials.Value)
        {
            var candidates = OfferedSlots(offered, key);
            if (candidates.Count == 0) continue;

            // The first of the two that can be stored is taken. Only the slots of inner groups have both.
            var first = candidates[0];
            foreach (var material in new[] { first.InnerGroupMaterial, first.Slot.Shown }.OfType<MaterialMap>())
            {
                var stored = material with { Key = key };
                var takers = SlotsThatTake(stored, candidates);

                // When the group is loaded with this text, it must look as it does now.
                var looksTheSame = IsFound(stored) && takers.TrueForAll(taker => IsSame(taker.Slot.Shown, stored))
                    && candidates.Except(takers).All(other => other.Slot.ShowsAssigned);

                // If an inner group just shows this group's material, no text is needed.
                var isNeeded = takers.Exists(taker => !taker.Slot.ShowsAssigned)
                    || takers.TrueForAll(taker => taker.InnerGroupMaterial is null);
                if (!looksTheSame || !isNeeded) continue;
                yield return (stored, takers.ConvertAll(taker => taker.Slot));
                break;
            }
        }

        // A material from the group's own resources can't be stored, since loading looks for its name among the level's materials.
        bool IsFound(MaterialMap material) =>
            material.Missing is not null || ReferenceEquals(materialManager?.GetMaterial(material.Name), material.Material);

        // If the same material is missing in both, they count as the same, even if the blocks show different ones instead.
        static bool IsSame(MaterialMap a, MaterialMap b) => a.IsSameAs(b) || (a.Missing is not null && a.Missing == b.Missing);
    }

    /// <summary>All slots that have the given name in the blocks of an offered attribute.</summary>
    private List<OfferedSlot> OfferedSlots(ExposedAttribute offered, string key)
    {
        var inner = offered.Inner.ToHashSet();
        var blocks = GetComponentsInChildren<RendererBase>().FindAll(block => inner.Contains(block.Materials));
        var found = new List<OfferedSlot>();
        foreach (var (order, block) in blocks.Index())
            foreach (var (target, groupMaterial) in block.TargetsOf(key))
                if (slots.TryGetValue(target, out var slot)) found.Add(new OfferedSlot(slot, groupMaterial, order));
        return found;
    }

    /// <summary>
    /// Which slots of a name get the material that is stored for it. An inner group's slot is left out if that group has the same
    /// material itself: this group may show another one over it, which stays. If that leaves no slot and the material is the original one,
    /// all slots get it, because the original is only stored if somebody chose it again.
    /// </summary>
    private static List<OfferedSlot> SlotsThatTake(MaterialMap stored, List<OfferedSlot> candidates)
    {
        var takers = candidates.FindAll(slot => slot.InnerGroupMaterial is null || !slot.InnerGroupMaterial.IsSameAs(stored));
        var isOriginal = stored.Name == stored.Key;
        return takers.Count == 0 && isOriginal ? candidates : takers;
    }

    /// <summary>
    /// Called after a block in the group has replaced its parts. Adds the slots of the new parts, which the group may offer to authors.
    /// </summary>
    public void TakeNewSlots(RendererFragment block)
    {
        foreach (var material in block.Materials.Value)
        {
            var slot = new GroupSlot(block, material);
            slots.TryAdd(slot.Target, slot);
        }

        ResetUnstorable();
    }

    public override IEnumerable<(Target Target, MaterialMap? GroupMaterial)> TargetsOf(string key) =>
        map.GetValueOrDefault(key, []).Select(slot => (((GroupSlot)slot).Target, (MaterialMap?)slot.Assigned));

    /// <summary>Finds all slots in the group where a block shows a material.</summary>
    private void CollectSlots()
    {
        // A model in the group may have added its slots before its own materials were loaded, so all are collected again.
        slots.Clear();
        var topmostBlocks = getRendererFragments(Transform, ignoreFirst: true).ToHashSet();
        foreach (var block in GetComponentsInChildren<RendererFragment>(includeInactive: true))
            foreach (var material in block.Materials.Value)
            {
                var slot = new GroupSlot(block, material);
                slots[slot.Target] = slot;
                if (topmostBlocks.Contains(block)) AddSlot(slot);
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

    /// <param name="InnerGroupMaterial">The material that an inner group itself has for the slot; null for a single block.</param>
    /// <param name="Order">Outer blocks come first.</param>
    private readonly record struct OfferedSlot(GroupSlot Slot, MaterialMap? InnerGroupMaterial, int Order);

    private sealed class GroupSlot(RendererFragment fragment, MaterialMap original) : MaterialSlot(fragment, original)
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
