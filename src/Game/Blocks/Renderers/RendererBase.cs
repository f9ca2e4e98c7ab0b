using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Lets authors replace the materials of blocks. Each material has a slot, which is named after the original material. Levels only store
/// the slots that were changed.
/// </summary>
public abstract class RendererBase : BlockFragment, ITransformAttribute
{
    /// <summary>
    /// Marks a chosen material that has the same name as its slot. Without the mark, equal names are ignored: old levels stored them for
    /// all slots that nobody had changed.
    /// </summary>
    private const string NamesakeMark = "=";

    protected readonly OrderedDictionary<string, List<MaterialSlot>> map = [];

    public override string Name => "renderer";
    public override IEnumerable<IBlockAttribute> Attributes => [Materials];
    public BlockAttribute<MaterialMap[]> Materials { get; private set; } = null!;

    protected virtual IEnumerable<MaterialSlot> Slots => map.Values.SelectMany(slots => slots);

    /// <summary>Finds the slots of all materials that exist from the beginning.</summary>
    protected abstract void Setup();

    protected override void Awake()
    {
        Setup();
        Materials = new(GetMaterials, SetMaterials, "Materials");
        syncAttr(Materials, this);
    }

    protected virtual MaterialMap[] GetMaterials() => [.. map.Select(entry => entry.Value[0].Assigned with { Key = entry.Key })];

    protected virtual void SetMaterials(MaterialMap[] materials)
    {
        // A group may expose the materials of different blocks as one attribute, so this block may not have all of the slots.
        foreach (var material in materials)
            foreach (var slot in map.GetValueOrDefault(material.Key, [])) slot.Replace(material);
    }

    /// <summary>
    /// Returns the slots with this name: those of the block or, if this is a group, those of its inner blocks. <c>GroupMaterial</c> is the
    /// material that the group assigns to the slot; null for a single block.
    /// </summary>
    public abstract IEnumerable<(Target Target, MaterialMap? GroupMaterial)> TargetsOf(string key);

    protected void AddSlot(MaterialSlot slot)
    {
        if (!map.TryGetValue(slot.Assigned.Name, out var slots)) map[slot.Assigned.Name] = slots = [];
        slots.Add(slot);
    }

    /// <summary>Replaces all materials by the level's materials of the same names, as far as these exist.</summary>
    public void UseLevelMaterials()
    {
        var names = map.ToDictionary(entry => entry.Key, entry => entry.Value[0].Assigned.Name);
        Materials.Value = GenerateMaterials(Materials.Value, names, materialManager);
    }

    /// <summary>
    /// Finds the chosen materials by their names. If one is missing, the slot keeps its current material as a fallback, but remembers the
    /// name, since the block may be copied to a level that has the material.
    /// </summary>
    /// <param name="colorMap">The chosen material names by slot name. All other slots stay the same.</param>
    public MaterialMap[] GenerateMaterials(
        MaterialMap[] materials, Dictionary<string, string> colorMap, MaterialProvider? materialProvider)
    {
        var chosen = new List<MaterialMap>();
        foreach (var entry in materials)
            if (ChosenName(entry) is { } name) chosen.Add(Choose(entry, name));
        return [.. chosen];

        string? ChosenName(MaterialMap entry)
        {
            if (NameStoredFor(entry.Key) is { } name) return name;

            // If a slot's material was missing, older levels stored the slot under the name of the fallback material.
            var mayHaveOtherName = entry.Missing is not null && !map.ContainsKey(entry.Material.Name);
            return mayHaveOtherName ? NameStoredFor(entry.Material.Name) : null;
        }

        string? NameStoredFor(string slotName)
        {
            if (colorMap.GetValueOrDefault(slotName) is { } name) return name;

            // Older levels also call the light curtain's slot "Glow", unless another block of the group has a slot of that name.
            var mayBeCalledGlow = slotName == Material.LightCurtain && !map.ContainsKey("Glow");
            return mayBeCalledGlow ? colorMap.GetValueOrDefault("Glow") : null;
        }

        MaterialMap Choose(MaterialMap entry, string name) => materialProvider?.GetMaterial(name) is { } material
            ? new MaterialMap(entry.Key, material)
            : entry with { Missing = name == entry.Material.Name ? null : name };
    }

    /// <summary>Replaces deleted materials by fallbacks, but remembers the names, since other levels may have the materials.</summary>
    public virtual void ReplaceDeleted() => ReplaceWhere(
        slot => !slot.Assigned.Material.IsAlive,
        slot => slot.Assigned with { Material = slot.DefaultMaterial(materialManager).Material, Missing = slot.Assigned.Name });

    /// <summary>Called when a block's group is unpacked. Fallbacks for missing materials become the chosen materials.</summary>
    public virtual void KeepFallbackMaterials()
    {
        ReplaceWhere(slot => slot.Assigned.Missing is not null, Keep);

        // The default material is shown even if nobody has chosen it. The slot can then keep the name of the missing one.
        MaterialMap Keep(MaterialSlot slot)
        {
            var showsDefault = ReferenceEquals(slot.Assigned.Material, slot.DefaultMaterial(materialManager).Material);
            return showsDefault ? slot.Assigned : slot.Assigned with { Missing = null };
        }
    }

    public void Exchange(Material old, Material replacement) =>
        ReplaceWhere(slot => ReferenceEquals(slot.Assigned.Material, old), slot => slot.Assigned with { Material = replacement });

    /// <summary>Replaces materials. If a material was only the fallback for a missing one, the missing one is forgotten.</summary>
    public void Exchange(Func<Material, Material> replacement) => ReplaceWhere(
        slot => !ReferenceEquals(replacement(slot.Assigned.Material), slot.Assigned.Material),
        slot => new MaterialMap(slot.Assigned.Key, replacement(slot.Assigned.Material)));

    /// <summary>Shows a material in the slots that refer to its name, but couldn't find it so far.</summary>
    public void ShowWhereMissing(Material material, MaterialProvider provider)
    {
        if (materialManager != provider) return;
        ReplaceWhere(
            slot => !ReferenceEquals(slot.Assigned.Material, material) && WouldLoadMaterial(slot),
            slot => new MaterialMap(slot.Assigned.Key, material));

        // Loading a block also replaces its default materials by those with the same names. It searches the block's own provider, which can
        // be that of a group.
        bool WouldLoadMaterial(MaterialSlot slot) => slot.Assigned.Missing == material.Name
            || (slot.Owner.materialManager == provider && slot.Assigned.Name == material.Name);
    }

    /// <summary>Replaces materials slot by slot, since slots with the same name may have different materials in a group.</summary>
    private void ReplaceWhere(Func<MaterialSlot, bool> condition, Func<MaterialSlot, MaterialMap> choose)
    {
        var slots = Slots.Where(condition).ToList();
        foreach (var slot in slots) slot.Replace(choose(slot));
        if (slots.Count > 0) Materials.TriggerOnValueChanged();
    }

    public virtual string? Serialize(object? value, TransformContext? context) => WriteChoices(ChosenMaterials(context?.MaterialManager));

    /// <summary>Returns the materials that differ from the originals, one for each slot name.</summary>
    private IEnumerable<MaterialMap> ChosenMaterials(MaterialProvider? levelMaterials)
    {
        foreach (var (key, slots) in map)
            if (slots.Find(slot => slot.Assigned.Name != key || IsReplacedByNamesake(slot)) is { } chosen)
                yield return chosen.Assigned with { Key = key };

        // In a group with its own resources, an author may have replaced a material by one of the level that has the same name.
        bool IsReplacedByNamesake(MaterialSlot slot) => slot.Owner.materialManager != levelMaterials
            && !ReferenceEquals(slot.Assigned.Material, slot.Original.Material)
            && ReferenceEquals(slot.Assigned.Material, levelMaterials?.GetMaterial(slot.Assigned.Name));
    }

    public virtual object? Deserialize(string value, TransformContext? context) =>
        GenerateMaterials(Materials.Value, ReadChoices(value).ToDictionary(), context?.MaterialManager);

    /// <summary>Returns the names of all materials that were chosen for a stored block.</summary>
    public static IEnumerable<string> NamesIn(SerializedBlock block) => block.Attributes
        .Where(entry => entry.Key.StartsWith("renderer_", StringComparison.Ordinal))
        .SelectMany(entry => ReadChoices(entry.Value)).Select(choice => choice.Material);

    /// <summary>
    /// Writes "slot=material" for each material, separated by "|". If both names are the same, <see cref="NamesakeMark"/> follows. Returns
    /// null if there are no materials.
    /// </summary>
    protected static string? WriteChoices(IEnumerable<MaterialMap> materials)
    {
        var text = string.Join('|', materials.Select(Write));
        return text == "" ? null : text;

        static string Write(MaterialMap material)
        {
            var mark = material.Name == material.Key ? NamesakeMark : "";
            return PartText.Escape(material.Key, "|=") + "=" + PartText.Escape(material.Name, "|=") + mark;
        }
    }

    /// <summary>Reads the slots and materials from a stored text. Skips entries of old levels for slots that never changed.</summary>
    private static IEnumerable<(string Slot, string Material)> ReadChoices(string text)
    {
        foreach (var choice in text.Split('|'))
        {
            var pieces = choice.Split('=');
            if (pieces.Length < 2) continue;

            // The namesake mark is another "=", so Split() returns an empty third piece for it.
            var hasNamesakeMark = pieces.Length > 2;
            if (pieces[0] != pieces[1] || hasNamesakeMark) yield return (PartText.Unescape(pieces[0]), PartText.Unescape(pieces[1]));
        }
    }

    /// <summary>Stored materials are only kept if there are no slots at all: then the definition of a placed group is missing.</summary>
    bool ITransformAttribute.IsWorthKeeping(string text, TransformContext context) => map.Count == 0;

    /// <summary>A material slot of a single block.</summary>
    public readonly record struct Target(RendererFragment Block, string Key);

    /// <summary>A material of a block or group that authors can replace.</summary>
    /// <param name="owner">The block to which the slot belongs.</param>
    protected abstract class MaterialSlot(RendererBase owner, MaterialMap original)
    {
        public RendererBase Owner => owner;

        /// <summary>The current material. In a group, blocks may show another one because of an exposed attribute.</summary>
        public MaterialMap Assigned { get; set; } = original;

        public MaterialMap Original { get; } = original;

        /// <summary>Assigns another material, and shows it unless an exposed attribute overrides it.</summary>
        public abstract void Replace(MaterialMap material);

        /// <summary>Returns the material that is shown if none is chosen.</summary>
        public abstract MaterialMap DefaultMaterial(MaterialProvider? levelMaterials);
    }
}
