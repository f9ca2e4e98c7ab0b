using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Lets a level replace the materials of blocks. Each place for a material is named after the material that was there originally; levels
/// only store the places that were changed.
/// </summary>
public abstract class RendererBase : BlockFragment, ITransformAttribute
{
    /// <summary>
    /// Marks a chosen material that has the same name as its place. Without the mark such an entry is ignored, since old levels also have
    /// entries for places where nothing was chosen.
    /// </summary>
    private const string NamesakeMark = "=";

    protected readonly OrderedDictionary<string, List<Holder>> map = [];

    public override string Name => "renderer";
    public override IEnumerable<IBlockAttribute> Attributes => [Materials];
    public BlockAttribute<MaterialMap[]> Materials { get; private set; } = null!;

    protected virtual IEnumerable<Holder> Holders => map.Values.SelectMany(holders => holders);

    /// <summary>Finds the places for materials that are there from the beginning.</summary>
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
        // A group may offer the materials of several kinds of blocks as one value. Each block only takes those for which it has a place.
        foreach (var material in materials)
            foreach (var holder in map.GetValueOrDefault(material.Key, [])) holder.Replace(material);
    }

    /// <summary>The places with that name. For those of a group, also the material that the group itself has there.</summary>
    public abstract IEnumerable<(Target Target, MaterialMap? GroupMaterial)> TargetsOf(string key);

    protected void AddHolder(Holder holder)
    {
        if (!map.TryGetValue(holder.Assigned.Name, out var holders)) map[holder.Assigned.Name] = holders = [];
        holders.Add(holder);
    }

    /// <summary>Replaces all materials by the level's materials of the same names, if there are any.</summary>
    public void UseLevelMaterials()
    {
        var names = map.ToDictionary(entry => entry.Key, entry => entry.Value[0].Assigned.Name);
        Materials.Value = GenerateMaterials(Materials.Value, names, materialManager);
    }

    /// <summary>
    /// Finds the chosen materials. If the level lacks one, the place looks as before but remembers the name, since other levels may have
    /// that material.
    /// </summary>
    /// <param name="colorMap">From the names of places to those of materials. The other places stay as they are.</param>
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

            // If a place showed another material instead of a missing one, older levels stored the place under that other material's name.
            var mayHaveOtherName = entry.Missing is not null && !map.ContainsKey(entry.Material.Name);
            return mayHaveOtherName ? NameStoredFor(entry.Material.Name) : null;
        }

        string? NameStoredFor(string place)
        {
            if (colorMap.GetValueOrDefault(place) is { } name) return name;

            // Older levels also call the light curtain's place "Glow", unless another block of the group has a place of that name.
            var mayBeCalledGlow = place == Material.LightCurtain && !map.ContainsKey("Glow");
            return mayBeCalledGlow ? colorMap.GetValueOrDefault("Glow") : null;
        }

        MaterialMap Choose(MaterialMap entry, string name) => materialProvider?.GetMaterial(name) is { } material
            ? new MaterialMap(entry.Key, material)
            : entry with { Missing = name == entry.Material.Name ? null : name };
    }

    /// <summary>Shows other materials in place of deleted ones, but remembers the old names, since other levels may have them.</summary>
    public virtual void ReplaceDeleted() => ReplaceWhere(
        holder => !holder.Assigned.Material.IsAlive,
        holder => holder.Assigned with { Material = holder.DefaultMaterial(materialManager).Material, Missing = holder.Assigned.Name });

    /// <summary>For a block that leaves its group: it keeps the material that it shows there in place of a missing one.</summary>
    public virtual void KeepSubstitutes()
    {
        ReplaceWhere(holder => holder.Assigned.Missing is not null, Keep);

        // The shown material becomes the chosen one, unless the block shows it by default anyway.
        MaterialMap Keep(Holder holder)
        {
            var showsDefault = ReferenceEquals(holder.Assigned.Material, holder.DefaultMaterial(materialManager).Material);
            return showsDefault ? holder.Assigned : holder.Assigned with { Missing = null };
        }
    }

    public void Exchange(Material old, Material replacement) =>
        ReplaceWhere(holder => ReferenceEquals(holder.Assigned.Material, old), holder => holder.Assigned with { Material = replacement });

    /// <summary>Replaces materials. If a place only showed one instead of a missing material, the missing material is forgotten.</summary>
    public void Exchange(Func<Material, Material> replacement) => ReplaceWhere(
        holder => !ReferenceEquals(replacement(holder.Assigned.Material), holder.Assigned.Material),
        holder => new MaterialMap(holder.Assigned.Key, replacement(holder.Assigned.Material)));

    /// <summary>Shows a material wherever its name was chosen, but the material was missing or deleted until now.</summary>
    public void ShowWhereMissed(Material material, MaterialProvider from)
    {
        if (materialManager != from) return;
        ReplaceWhere(
            holder => !ReferenceEquals(holder.Assigned.Material, material) && Misses(holder),
            holder => new MaterialMap(holder.Assigned.Key, material));

        // Whether the place would show the material after the next loading. The blocks of a group may use materials of the group's own.
        bool Misses(Holder holder) =>
            holder.Assigned.Missing == material.Name || (holder.Owner.materialManager == from && holder.Assigned.Name == material.Name);
    }

    /// <summary>Goes through the places one by one, since places of the same name may show different materials in a group.</summary>
    private void ReplaceWhere(Func<Holder, bool> condition, Func<Holder, MaterialMap> choose)
    {
        var holders = Holders.Where(condition).ToList();
        foreach (var holder in holders) holder.Replace(choose(holder));
        if (holders.Count > 0) Materials.TriggerOnValueChanged();
    }

    public virtual string? Serialize(object? value, TransformContext? context) => WriteChoices(ChosenMaterials(context?.MaterialManager));

    /// <summary>The places that don't show their original material.</summary>
    /// <param name="offered">The materials among which the author chooses.</param>
    private IEnumerable<MaterialMap> ChosenMaterials(MaterialProvider? offered)
    {
        foreach (var (key, holders) in map)
            if (holders.Find(holder => holder.Assigned.Name != key || IsNamesake(holder)) is { } chosen)
                yield return chosen.Assigned with { Key = key };

        // If a group has materials of its own, the level's material may have the same name as the original that it replaces.
        bool IsNamesake(Holder holder) => holder.Owner.materialManager != offered
            && !ReferenceEquals(holder.Assigned.Material, holder.Original.Material)
            && ReferenceEquals(holder.Assigned.Material, offered?.GetMaterial(holder.Assigned.Name));
    }

    public virtual object? Deserialize(string value, TransformContext? context) =>
        GenerateMaterials(Materials.Value, ReadChoices(value).ToDictionary(), context?.MaterialManager);

    /// <summary>The materials that were chosen for a stored block.</summary>
    public static IEnumerable<string> NamesIn(SerializedBlock block) => block.Attributes
        .Where(entry => entry.Key.StartsWith("renderer_", StringComparison.Ordinal))
        .SelectMany(entry => ReadChoices(entry.Value)).Select(choice => choice.Material);

    /// <summary>Writes "place=material" for each, with "|" between them. Returns null if there are none.</summary>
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

    /// <summary>Leaves out places that were stored although nothing was chosen for them, as in old levels.</summary>
    private static IEnumerable<(string Place, string Material)> ReadChoices(string text)
    {
        foreach (var choice in text.Split('|'))
        {
            var pieces = choice.Split('=');
            if (pieces.Length < 2) continue;
            var hasNamesakeMark = pieces.Length > 2;
            if (pieces[0] != pieces[1] || hasNamesakeMark) yield return (PartText.Read(pieces[0]), PartText.Read(pieces[1]));
        }
    }

    /// <summary>Only a missing group has no places at all, so the text can't be applied and is kept.</summary>
    bool ITransformAttribute.IsWorthKeeping(string text, TransformContext context) => map.Count == 0;

    /// <summary>Where a block shows a material.</summary>
    public readonly record struct Target(RendererFragment Block, string Key);

    /// <summary>One place for a material.</summary>
    /// <param name="owner">The block that it belongs to.</param>
    protected abstract class Holder(RendererBase owner, MaterialMap original)
    {
        public RendererBase Owner => owner;

        /// <summary>The material that the owner, a block or group, has for this place.</summary>
        public MaterialMap Assigned { get; set; } = original;

        public MaterialMap Original { get; } = original;

        /// <summary>Gives the place another material. In a group, one that was chosen for an offered attribute still covers it.</summary>
        public abstract void Replace(MaterialMap material);

        /// <summary>The material that is shown as long as nobody has chosen one.</summary>
        public abstract MaterialMap DefaultMaterial(MaterialProvider? levelMaterials);
    }
}
