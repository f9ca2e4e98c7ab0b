namespace Rollendra.Game.Blocks;

/// <summary>
/// Replaces the materials of a placed group. The slots are named after the materials in the group's definition, and the level stores one
/// material per name. Exposed attributes can override it for some blocks. Other differences can't be stored, so they are reverted.
/// </summary>
public sealed class CompositeRenderFragment : RendererBase
{
    /// <summary>Whether the group's materials are replaced by the level's materials of the same names.</summary>
    public bool preloadMaterials;

    private readonly Dictionary<Target, GroupSlot> slots = [];
    private bool isLoaded;

    /// <summary>The slots of all blocks in the group, including those that only exposed attributes can set.</summary>
    protected override IEnumerable<MaterialSlot> Slots => slots.Values;

    private IEnumerable<List<GroupSlot>> SlotsByName => map.Values.Select(sameNamed => sameNamed.ConvertAll(slot => (GroupSlot)slot));

    /// <summary>Whether this group is nested in another one. The level then stores its materials with the outer group.</summary>
    private bool IsInGroup => Transform.Parent?.GetComponentInParent<CompositeRenderFragment>() is not null;

    protected override void Setup() { }

    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        // Must come before any material is replaced, since the slots are named after the original materials.
        if (map.Count == 0) CollectSlots();
        if (preloadMaterials) UseLevelMaterials();
        var loadedKeys = base.Load(attributes);

        // So far, the blocks show the group's own materials. Those of exposed attributes are loaded later.
        foreach (var slot in slots.Values) slot.Assigned = slot.Shown;
        return loadedKeys;
    }

    public override void OnLoaded()
    {
        base.OnLoaded();
        isLoaded = true;
    }

    public override void ReplaceDeleted()
    {
        base.ReplaceDeleted();
        ShowFallbacks();
    }

    /// <summary>Shows the group's own material in all slots whose chosen material is missing in the level.</summary>
    public void ShowFallbacks()
    {
        foreach (var slot in slots.Values) slot.ShowFallback();
    }

    /// <summary>Called when an outer group is unpacked. Also keeps the fallbacks that came from that group.</summary>
    public override void KeepFallbackMaterials()
    {
        base.KeepFallbackMaterials();
        foreach (var slot in slots.Values)
        {
            // This group only uses the assigned material as a fallback, so any other one came from the outer group.
            var shown = slot.Shown;
            var isFallbackOfOuterGroup = shown.Missing is not null && !ReferenceEquals(shown.Material, slot.Assigned.Material);
            if (isFallbackOfOuterGroup) slot.Show(shown with { Missing = null });
        }

        RevertUnsavable();
    }

    protected override MaterialMap[] GetMaterials() => [.. map.Keys.Zip(SlotsByName, MaterialOf)];

    /// <summary>Returns the group's material for a slot name. Prefers slots that no exposed attribute overrides.</summary>
    private static MaterialMap MaterialOf(string name, List<GroupSlot> slotsOfName)
    {
        var best = slotsOfName.Find(slot => slot.ShowsAssigned) ?? slotsOfName[0];
        return best.Shown with { Key = name };
    }

    /// <summary>Shows each material in all slots with its name.</summary>
    protected override void SetMaterials(MaterialMap[] materials)
    {
        var isInGroup = IsInGroup;
        foreach (var material in materials)
            foreach (var slot in map.GetValueOrDefault(material.Key, []).Cast<GroupSlot>())
            {
                // The outer group stores what its nested groups show, so their own assigned materials stay as they were loaded.
                slot.Show(material);
                if (!isInGroup) slot.Assigned = material;
            }

        RevertUnsavable();
    }

    /// <summary>Shows the stored materials of an exposed attribute on its blocks.</summary>
    public void ApplyExposed(ExposedAttribute exposed, MaterialMap[] materials)
    {
        var targets = new List<(ExposedSlot Target, MaterialMap Material)>();
        foreach (var material in materials)
        {
            var exposedSlots = FindExposedSlots(exposed, material.Key);
            foreach (var slot in SlotsToChange(material, exposedSlots)) targets.Add((slot, material));
        }

        // If two materials are stored for the same slot, the one of the innermost block wins, because it comes last.
        foreach (var (target, material) in targets.OrderBy(entry => entry.Target.Order)) target.Slot.Show(material);
    }

    /// <summary>
    /// Called after an author has changed materials. Reverts changes that can't be stored: except for exposed attributes, the level only
    /// stores one material for all slots with the same name.
    /// </summary>
    public void RevertUnsavable()
    {
        if (!isLoaded || IsInGroup) return;

        var connector = GetComponent<ConnectorFragment>();
        connector?.HasChangedMaterials = true;
        var exposedMaterials = connector?.ExposedMaterials ?? [];
        var overrides = exposedMaterials.SelectMany(FindStorable);
        var overriddenSlots = overrides.SelectMany(entry => entry.Slots).ToHashSet();
        AssignReplacedMaterials(overriddenSlots);
        foreach (var slot in slots.Values)
            if (!overriddenSlots.Contains(slot)) slot.Show(slot.Assigned);
        ShowFallbacks();

        // Nested groups share the changed slots.
        foreach (var group in GetComponentsInChildren<CompositeRenderFragment>()) group.Materials.TriggerOnValueChanged();
    }

    /// <summary>
    /// If no slot of a name shows the group's material any more, an author has replaced it. Assigns the new one. Ignores slots that exposed
    /// attributes override.
    /// </summary>
    private void AssignReplacedMaterials(HashSet<GroupSlot> overriddenSlots)
    {
        foreach (var slotsOfName in SlotsByName)
        {
            var otherSlots = slotsOfName.FindAll(slot => !overriddenSlots.Contains(slot));
            var isReplaced = otherSlots.Count > 0 && !otherSlots.Exists(slot => slot.ShowsAssigned);
            if (!isReplaced) continue;
            foreach (var slot in slotsOfName) slot.Assigned = otherSlots[0].Shown;
        }
    }

    /// <summary>
    /// Returns the text that stores the materials of an exposed attribute; null if there is nothing to store. Also stores materials that
    /// were chosen for the whole group, so that the blocks keep them if the group's definition changes.
    /// </summary>
    public string? Serialize(ExposedAttribute exposed)
    {
        return WriteChoices(FindStorable(exposed).Where(IsChosen).Select(entry => entry.Material));

        static bool IsChosen((MaterialMap Material, List<GroupSlot> Slots) entry)
        {
            var slotName = entry.Material.Key;
            if (entry.Material.Name != slotName) return true;

            // A material with the slot's name is usually the original. It was only chosen if it differs from the group's material, or if
            // the original has another name.
            return entry.Slots.Exists(slot => !slot.ShowsAssigned || slot.Original.Name != slotName);
        }
    }

    /// <summary>
    /// Finds the materials of an exposed attribute that can be stored, and the slots that will show them. The attribute stores one material
    /// per slot name. If it sets several blocks and these show different materials, none is stored.
    /// </summary>
    private IEnumerable<(MaterialMap Material, List<GroupSlot> Slots)> FindStorable(ExposedAttribute exposed)
    {
        var firstBlock = (RendererBase)exposed.Transform;
        foreach (var (slotName, _, _) in firstBlock.Materials.Value)
        {
            var exposedSlots = FindExposedSlots(exposed, slotName);
            if (exposedSlots.Count == 0) continue;

            // Store the first material from which loading can restore all slots: a nested group's own one, or else the one that is shown.
            var first = exposedSlots[0];
            foreach (var material in new[] { first.NestedGroupMaterial, first.Slot.Shown }.OfType<MaterialMap>())
            {
                var stored = material with { Key = slotName };
                var changedSlots = SlotsToChange(stored, exposedSlots);
                if (!RestoresSlots(stored, changedSlots, exposedSlots) || !IsNeeded(changedSlots)) continue;
                yield return (stored, changedSlots.ConvertAll(changed => changed.Slot));
                break;
            }
        }

        // Nothing needs to be stored if a nested group's slots show this group's material anyway.
        static bool IsNeeded(List<ExposedSlot> changedSlots) => changedSlots.Exists(changed => !changed.Slot.ShowsAssigned)
            || changedSlots.TrueForAll(changed => changed.NestedGroupMaterial is null);
    }

    /// <summary>Whether loading the stored material would restore what all slots show now.</summary>
    private bool RestoresSlots(MaterialMap stored, List<ExposedSlot> changedSlots, List<ExposedSlot> allSlots)
    {
        // Loading finds materials by name, but only those of the level, not those from the group's own resources. A missing material only
        // needs its name.
        var canBeRestored = stored.Missing is not null || ReferenceEquals(materialManager?.GetMaterial(stored.Name), stored.Material);
        if (!canBeRestored) return false;

        var unchangedSlots = allSlots.Except(changedSlots);
        return changedSlots.TrueForAll(changed => ShowsStored(changed.Slot.Shown)) && unchangedSlots.All(other => other.Slot.ShowsAssigned);

        // The same missing material counts as equal, even if the blocks show different fallbacks.
        bool ShowsStored(MaterialMap shown) => shown.IsSameAs(stored) || (shown.Missing is not null && shown.Missing == stored.Missing);
    }

    /// <summary>Finds the slots with the given name in all blocks whose materials are set by an exposed attribute.</summary>
    private List<ExposedSlot> FindExposedSlots(ExposedAttribute exposed, string slotName)
    {
        var innerAttributes = exposed.Inner.ToHashSet();
        var renderers = GetComponentsInChildren<RendererBase>().FindAll(renderer => innerAttributes.Contains(renderer.Materials));
        var found = new List<ExposedSlot>();
        foreach (var (order, renderer) in renderers.Index())
            foreach (var (target, groupMaterial) in renderer.TargetsOf(slotName))
                if (slots.TryGetValue(target, out var slot)) found.Add(new ExposedSlot(slot, groupMaterial, order));
        return found;
    }

    /// <summary>
    /// Returns the slots that will show a stored material when it is loaded. Skips nested groups that already have this material as their
    /// own: where this group has replaced it, the replacement must stay.
    /// </summary>
    private static List<ExposedSlot> SlotsToChange(MaterialMap stored, List<ExposedSlot> exposedSlots)
    {
        var changed = exposedSlots.FindAll(slot => slot.NestedGroupMaterial is null || !slot.NestedGroupMaterial.IsSameAs(stored));

        // The original material is only stored if an author has chosen it again in place of the group's replacement, so show it.
        var isOriginal = stored.Name == stored.Key;
        return changed.Count == 0 && isOriginal ? exposedSlots : changed;
    }

    /// <summary>Adds the new material slots of a block. Called after the block has replaced its renderers.</summary>
    public void AddNewSlots(RendererFragment renderer)
    {
        foreach (var material in renderer.Materials.Value)
        {
            var slot = new GroupSlot(renderer, material);
            slots.TryAdd(slot.Target, slot);
        }

        // The block may also show other materials in its old slots now.
        RevertUnsavable();
    }

    public override IEnumerable<(Target Target, MaterialMap? GroupMaterial)> TargetsOf(string key) =>
        map.GetValueOrDefault(key, []).Select(slot => (((GroupSlot)slot).Target, (MaterialMap?)slot.Assigned));

    /// <summary>Finds the material slots of all blocks in the group.</summary>
    private void CollectSlots()
    {
        // A model in the group may have added its slots before its own materials were loaded, so all are collected again.
        slots.Clear();
        var topmostRenderers = getRendererFragments(Transform, ignoreFirst: true).ToHashSet();
        foreach (var renderer in GetComponentsInChildren<RendererFragment>(includeInactive: true))
            foreach (var material in renderer.Materials.Value)
            {
                var slot = new GroupSlot(renderer, material);
                slots[slot.Target] = slot;

                // The group's own list of materials leaves out blocks that are below another block. Exposed attributes can set those.
                if (topmostRenderers.Contains(renderer)) AddSlot(slot);
            }
    }

    /// <summary>Returns the transform's own renderer fragment or, if it has none, the topmost ones below it.</summary>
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

    /// <summary>A slot that is set by an exposed attribute.</summary>
    /// <param name="NestedGroupMaterial">The nested group's own material for the slot; null for a single block.</param>
    /// <param name="Order">The position of its block in the hierarchy. Outer blocks come first.</param>
    private readonly record struct ExposedSlot(GroupSlot Slot, MaterialMap? NestedGroupMaterial, int Order);

    /// <summary>
    /// A material slot of an inner block. The group assigns a material to it, but an exposed attribute or an outer group can make the block
    /// show another one.
    /// </summary>
    private sealed class GroupSlot(RendererFragment fragment, MaterialMap original) : MaterialSlot(fragment, original)
    {
        public Target Target => new(fragment, Original.Key);

        /// <summary>The material that the block shows.</summary>
        public MaterialMap Shown => fragment.MaterialAt(Original.Key) ?? Assigned;

        /// <summary>Whether the block shows the assigned material. Deleted materials are compared by name.</summary>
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
            else ShowFallback();
        }

        /// <summary>If the chosen material is missing, shows the group's own material instead.</summary>
        public void ShowFallback()
        {
            if (Shown.Missing is { } missingName) Show(Assigned with { Missing = missingName });
        }
    }
}
