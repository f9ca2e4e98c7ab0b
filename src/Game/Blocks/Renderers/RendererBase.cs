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
    private const string Namesake = "=";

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

    protected virtual MaterialMap[] GetMaterials() => [.. map.Select(entry => entry.Value[0].Given with { Key = entry.Key })];

    protected virtual void SetMaterials(MaterialMap[] materials)
    {
        // A group may offer the materials of several kinds of blocks as one value. Each block only takes those for which it has a place.
        foreach (var material in materials)
            foreach (var holder in map.GetValueOrDefault(material.Key, [])) holder.Replace(material);
    }

    /// <summary>The places with that name. For those of a group, also the material that the group itself has there.</summary>
    public abstract IEnumerable<(Target Target, MaterialMap? Own)> TargetsOf(string key);

    protected void AddHolder(Holder holder)
    {
        if (!map.TryGetValue(holder.Given.Name, out var holders)) map[holder.Given.Name] = holders = [];
        holders.Add(holder);
    }

    /// <summary>Replaces all materials by the level's materials of the same names, if there are any.</summary>
    public void UseLevelMaterials()
    {
        var names = map.ToDictionary(entry => entry.Key, entry => entry.Value[0].Given.Name);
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
        return [.. from entry in materials let name = NameFor(entry) where name is not null select Choose(entry, name)];

        // If a place showed another material instead of a missing one, older levels stored the place under the name of that other material.
        string? NameFor(MaterialMap entry) => Stored(entry.Key)
            ?? (entry.Missing is null || map.ContainsKey(entry.Material.Name) ? null : Stored(entry.Material.Name));

        // Older levels also call the light curtain's place "Glow", unless another block of the group has a place of that name.
        string? Stored(string place) => colorMap.GetValueOrDefault(place)
            ?? (place == Material.LightCurtain && !map.ContainsKey("Glow") ? colorMap.GetValueOrDefault("Glow") : null);

        MaterialMap Choose(MaterialMap entry, string name) => materialProvider?.GetMaterial(name) is { } material
            ? new MaterialMap(entry.Key, material)
            : entry with { Missing = name == entry.Material.Name ? null : name };
    }

    /// <summary>Shows other materials in place of deleted ones, but remembers the old names, since other levels may have them.</summary>
    public virtual void LeaveOutDeleted() => Exchange(
        holder => !holder.Given.Material.IsAlive,
        holder => holder.Given with { Material = holder.WithoutChoice(materialManager).Material, Missing = holder.Given.Name });

    /// <summary>For a block that leaves its group: it keeps the material that it shows there in place of a missing one.</summary>
    public virtual void KeepWhatIsShownInstead() => Exchange(
        holder => holder.Given.Missing is not null,
        holder => ReferenceEquals(holder.Given.Material, holder.WithoutChoice(materialManager).Material)
            ? holder.Given
            : holder.Given with { Missing = null });

    public void Exchange(Material old, Material next) =>
        Exchange(holder => ReferenceEquals(holder.Given.Material, old), holder => holder.Given with { Material = next });

    /// <summary>Replaces materials. If a place only showed one instead of a missing material, the missing material is forgotten.</summary>
    public void Exchange(Func<Material, Material> next) => Exchange(
        holder => !ReferenceEquals(next(holder.Given.Material), holder.Given.Material),
        holder => new MaterialMap(holder.Given.Key, next(holder.Given.Material)));

    /// <summary>Shows a material wherever its name was chosen, but the material was missing or deleted until now.</summary>
    public void ShowWhereNamed(Material material, MaterialProvider from)
    {
        if (materialManager != from) return;
        Exchange(
            holder => !ReferenceEquals(holder.Given.Material, material) && Misses(holder),
            holder => new MaterialMap(holder.Given.Key, material));

        // Whether the place would show the material after the next loading. The blocks of a group may use materials of the group's own.
        bool Misses(Holder holder) =>
            holder.Given.Missing == material.Name || (holder.Owner.materialManager == from && holder.Given.Name == material.Name);
    }

    /// <summary>Goes through the places one by one, since places of the same name may show different materials in a group.</summary>
    private void Exchange(Func<Holder, bool> isMeant, Func<Holder, MaterialMap> choose)
    {
        var meant = Holders.Where(isMeant).ToList();
        foreach (var holder in meant) holder.Replace(choose(holder));
        if (meant.Count > 0) Materials.TriggerOnValueChanged();
    }

    public virtual string? Serialize(object? value, TransformContext? context) => Write(Chosen(context?.MaterialManager));

    /// <summary>The places that don't show their original material.</summary>
    /// <param name="offered">The materials among which the author chooses.</param>
    private IEnumerable<MaterialMap> Chosen(MaterialProvider? offered)
    {
        foreach (var (key, holders) in map)
            if (holders.Find(holder => holder.Given.Name != key || IsNamesake(holder)) is { } chosen)
                yield return chosen.Given with { Key = key };

        // If a group has materials of its own, the level's material may have the same name as the original that it replaces.
        bool IsNamesake(Holder holder) => holder.Owner.materialManager != offered
            && !ReferenceEquals(holder.Given.Material, holder.First.Material)
            && ReferenceEquals(holder.Given.Material, offered?.GetMaterial(holder.Given.Name));
    }

    public virtual object? Deserialize(string value, TransformContext? context) =>
        GenerateMaterials(Materials.Value, Read(value).ToDictionary(), context?.MaterialManager);

    /// <summary>The materials that were chosen for a stored block.</summary>
    public static IEnumerable<string> NamesIn(SerializedBlock block) => block.Attributes
        .Where(entry => entry.Key.StartsWith("renderer_", StringComparison.Ordinal))
        .SelectMany(entry => Read(entry.Value), (_, choice) => choice.Material);

    protected static string? Write(IEnumerable<MaterialMap> places)
    {
        var changed = places.Select(place =>
            PartText.Write(place.Key, "|=") + "=" + PartText.Write(place.Name, "|=") + (place.Name == place.Key ? Namesake : ""));
        return string.Join('|', changed) is { Length: > 0 } text ? text : null;
    }

    private static IEnumerable<(string Place, string Material)> Read(string text) => text.Split('|').Select(piece => piece.Split('='))
        .Where(pieces => pieces.Length > 1 && (pieces[0] != pieces[1] || pieces.Length > 2))
        .Select(pieces => (PartText.Read(pieces[0]), PartText.Read(pieces[1])));

    /// <summary>Only a missing group has no places at all, so the text can't be applied and is kept.</summary>
    bool ITransformAttribute.IsWorthKeeping(string text, TransformContext context) => map.Count == 0;

    /// <summary>Where a block shows a material.</summary>
    public readonly record struct Target(RendererFragment Block, string Key);

    /// <summary>One place for a material.</summary>
    /// <param name="owner">The block that it belongs to.</param>
    protected abstract class Holder(RendererBase owner, MaterialMap first)
    {
        public RendererBase Owner => owner;

        /// <summary>The material that the owner, a block or group, has for this place.</summary>
        public MaterialMap Given { get; set; } = first;

        public MaterialMap First { get; } = first;

        /// <summary>Gives the place another material. In a group, one that was chosen for an offered attribute still covers it.</summary>
        public abstract void Replace(MaterialMap next);

        /// <summary>The material that is shown as long as nobody has chosen one.</summary>
        public abstract MaterialMap WithoutChoice(MaterialProvider? levelMaterials);
    }
}
