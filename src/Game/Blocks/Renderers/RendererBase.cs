using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Lets a level replace the materials of blocks. Each slot for a material is named after the material that was there originally; levels
/// only store the slots that were changed.
/// </summary>
public abstract class RendererBase : BlockFragment, ITransformAttribute
{
    /// <summary>
    /// Marks a chosen material that has the same name as its slot. Without the mark such an entry is ignored, since old levels also have
    /// entries for slots where nothing was chosen.
    /// </summary>
    private const string NamesakeMark = "=";

    protected readonly OrderedDictionary<string, List<MaterialSlot>> map = [];

    public override string Name => "renderer";
    public override IEnumerable<IBlockAttribute> Attributes => [Materials];
    public BlockAttribute<MaterialMap[]> Materials { get; private set; } = null!;

    protected virtual IEnumerable<MaterialSlot> Slots => map.Values.SelectMany(slots => slots);

    /// <summary>Finds the slots for materials that are there from the beginning.</summary>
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
        // A group may offer the materials of several kinds of blocks as one value. Each block only takes those for which it has a slot.
        foreach (var material in materials)
            foreach (var slot in map.GetValueOrDefault(material.Key, [])) slot.Replace(material);
    }

    /// <summary>The slots with that name. For those of a group, also the material that the group itself has there.</summary>
    public abstract IEnumerable<(Target Target, MaterialMap? GroupMaterial)> TargetsOf(string key);

    protected void AddSlot(MaterialSlot slot)
    {
        if (!map.TryGetValue(slot.Assigned.Name, out var slots)) map[slot.Assigned.Name] = slots = [];
        slots.Add(slot);
    }

    /// <summary>Replaces all materials by the level's materials of the same names, if there are any.</summary>
    public void UseLevelMaterials()
    {
        var names = map.ToDictionary(entry => entry.Key, entry => entry.Value[0].Assigned.Name);
        Materials.Value = GenerateMaterials(Materials.Value, names, materialManager);
    }

    /// <summary>
    /// Finds the chosen materials. If the level lacks one, the slot looks as before but remembers the name, since other levels may have
    /// that material.
    /// </summary>
    /// <param name="colorMap">From the names of slots to those of materials. The other slots stay as they are.</param>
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

            // If a slot showed another material instead of a missing one, older levels stored the slot under that other material's name.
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

    /// <summary>Shows other materials in place of deleted ones, but remembers the old names, since other levels may have them.</summary>
    public virtual void ReplaceDeleted() => ReplaceWhere(
        slot => !slot.Assigned.Material.IsAlive,
        slot => slot.Assigned with { Material = slot.DefaultMaterial(materialManager).Material, Missing = slot.Assigned.Name });

    /// <summary>For a block that leaves its group: it keeps the material that it shows there in place of a missing one.</summary>
    public virtual void KeepSubstitutes()
    {
        ReplaceWhere(slot => slot.Assigned.Missing is not null, Keep);

        // The shown material becomes the chosen one, unless the block shows it by default anyway.
        MaterialMap Keep(MaterialSlot slot)
        {
            var showsDefault = ReferenceEquals(slot.Assigned.Material, slot.DefaultMaterial(materialManager).Material);
            return showsDefault ? slot.Assigned : slot.Assigned with { Missing = null };
        }
    }

    public void Exchange(Material old, Material replacement) =>
        ReplaceWhere(slot => ReferenceEquals(slot.Assigned.Material, old), slot => slot.Assigned with { Material = replacement });

    /// <summary>Replaces materials. If a slot only showed one instead of a missing material, the missing material is forgotten.</summary>
    public void Exchange(Func<Material, Material> replacement) => ReplaceWhere(
        slot => !ReferenceEquals(replacement(slot.Assigned.Material), slot.Assigned.Material),
        slot => new MaterialMap(slot.Assigned.Key, replacement(slot.Assigned.Material)));

    /// <summary>Shows a material wherever its name was chosen, but the material was missing or deleted until now.</summary>
    public void ShowWhereMissed(Material material, MaterialProvider from)
    {
        if (materialManager != from) return;
        ReplaceWhere(
            slot => !ReferenceEquals(slot.Assigned.Material, material) && Misses(slot),
            slot => new MaterialMap(slot.Assigned.Key, material));

        // Whether the slot would show the material after the next loading. The blocks of a group may use materials of the group's own.
        bool Misses(MaterialSlot slot) =>
            slot.Assigned.Missing == material.Name || (slot.Owner.materialManager == from && slot.Assigned.Name == material.Name);
    }

    /// <summary>Goes through the slots one by one, since slots of the same name may show different materials in a group.</summary>
    private void ReplaceWhere(Func<MaterialSlot, bool> condition, Func<MaterialSlot, MaterialMap> choose)
    {
        var slots = Slots.Where(condition).ToList();
        foreach (var slot in slots) slot.Replace(choose(slot));
        if (slots.Count > 0) Materials.TriggerOnValueChanged();
    }

    public virtual string? Serialize(object? value, TransformContext? context) => WriteChoices(ChosenMaterials(context?.MaterialManager));

    /// <summary>The slots that don't show their original material.</summary>
    /// <param name="offered">The materials among which the author chooses.</param>
    private IEnumerable<MaterialMap> ChosenMaterials(MaterialProvider? offered)
    {
        foreach (var (key, slots) in map)
            if (slots.Find(slot => slot.Assigned.Name != key || IsNamesake(slot)) is { } chosen)
                yield return chosen.Assigned with { Key = key };

        // If a group has materials of its own, the level's material may have the same name as the original that it replaces.
        bool IsNamesake(MaterialSlot slot) => slot.Owner.materialManager != offered
            && !ReferenceEquals(slot.Assigned.Material, slot.Original.Material)
            && ReferenceEquals(slot.Assigned.Material, offered?.GetMaterial(slot.Assigned.Name));
    }

    public virtual object? Deserialize(string value, TransformContext? context) =>
        GenerateMaterials(Materials.Value, ReadChoices(value).ToDictionary(), context?.MaterialManager);

    /// <summary>The materials that were chosen for a stored block.</summary>
    public static IEnumerable<string> NamesIn(SerializedBlock block) => block.Attributes
        .Where(entry => entry.Key.StartsWith("renderer_", StringComparison.Ordinal))
        .SelectMany(entry => ReadChoices(entry.Value)).Select(choice => choice.Material);

    /// <summary>Writes "slot=material" for each, with "|" between them. Returns null if there are none.</summary>
    protected static string? WriteChoices(IEnumerable<MaterialMap> materials)
    {
        var text = string.Join('|', materials.Select(Write));
        return text == "" ? null : text;

        static string Write(MaterialMap material)
        {
            var mark = material.Name == material.Key ? NamesakeMark : "";
            return PartText.Write(material.Key, "|=") + "=" + PartText.Write(material.Name, "|=") + mark;
        }
    }

    /// <summary>Leaves out slots that were stored although nothing was chosen for them, as in old levels.</summary>
    private static IEnumerable<(string Slot, string Material)> ReadChoices(string text)
    {
        foreach (var choice in text.Split('|'))
        {
            var pieces = choice.Split('=');
            if (pieces.Length < 2) continue;
            var hasNamesakeMark = pieces.Length > 2;
            if (pieces[0] != pieces[1] || hasNamesakeMark) yield return (PartText.Read(pieces[0]), PartText.Read(pieces[1]));
        }
    }

    /// <summary>Only a missing group has no slots at all, so the text can't be applied and is kept.</summary>
    bool ITransformAttribute.IsWorthKeeping(string text, TransformContext context) => map.Count == 0;

    /// <summary>Where a block shows a material.</summary>
    public readonly record struct Target(RendererFragment Block, string Key);

    /// <summary>Holds one of the materials of a block or group, which a level can replace.</summary>
    /// <param name="owner">The block that it belongs to.</param>
    protected abstract class MaterialSlot(RendererBase owner, MaterialMap original)
    {
        public RendererBase Owner => owner;

        /// <summary>The material that the owner, a block or group, has for this slot.</summary>
        public MaterialMap Assigned { get; set; } = original;

        public MaterialMap Original { get; } = original;

        /// <summary>Gives the slot another material. In a group, one that was chosen for an offered attribute still covers it.</summary>
        public abstract void Replace(MaterialMap material);

        /// <summary>The material that is shown as long as nobody has chosen one.</summary>
        public abstract MaterialMap DefaultMaterial(MaterialProvider? levelMaterials);
    }
}
