using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>Creates the materials of a level or block from its stored records, and saves changes to them.</summary>
public sealed class MaterialProvider(ResourceStorage<LevelMaterial> materialStorage, ResourceStorage<Texture2D> textureStorage)
{
    /// <summary>After this many unreadable textures, the rest is skipped, since loading a large file in vain takes time.</summary>
    private const int MaxUnreadableTextures = 30;

    private const string Extension = ".json";

    private readonly Dictionary<string, Texture2D> sourceTextures = [];

    /// <summary>The file of each record, and the material's name when it was saved. File and material may have different names.</summary>
    private readonly Dictionary<LevelMaterial, (string File, string? Name)> savedAs = [];
    private OrderedDictionary<LevelMaterial, Material>? materialsMap;

    /// <summary>
    /// Textures that couldn't be read, so that none is tried twice. Only used while <see cref="CreateAll"/> runs, otherwise null: an author
    /// may repair the files later.
    /// </summary>
    private HashSet<string>? unreadableTextures;

    public OrderedDictionary<LevelMaterial, Material> MaterialsMap => materialsMap ??= CreateAll();

    public List<LevelMaterial> LevelMaterials => [.. MaterialsMap.Keys];

    public List<Material> Materials => [.. MaterialsMap.Values];

    /// <summary>Includes the names of unreadable files, so that no new material overwrites them.</summary>
    public IEnumerable<string> TakenNames =>
        materialStorage.Files().Select(file => file.RemoveFromEnd(Extension)).Union(LevelMaterials.Select(record => record.Name!));

    /// <summary>
    /// The names that no material may get automatically: those in use, and those of deleted materials that blocks still refer to. These
    /// blocks would suddenly show the new material.
    /// </summary>
    public IEnumerable<string> ReservedNames
    {
        get
        {
            var materialsOfBlocks = BlocksInEditor.SelectMany(block => block.Materials.Value);
            return TakenNames.Union(materialsOfBlocks.Select(material => material.Missing).OfType<string>());
        }
    }

    private static List<RendererBase> BlocksInEditor =>
        SceneManager.FindByTag(Tags.InGameEditor)?.GetComponentsInChildren<RendererBase>() ?? [];

    public Material? GetMaterial(string? name)
    {
        foreach (var material in MaterialsMap.Values)
            if (material.Name == name) return material;
        return null;
    }

    public Material CreateMaterial(LevelMaterial record)
    {
        var material = new Material(record.Shader ?? Material.Standard, record.Name ?? "");
        foreach (var property in record.Properties) ApplyProperty(material, property);
        return material;
    }

    public void Add(LevelMaterial record)
    {
        // Loads the existing files first. Otherwise, the new one would already be among them.
        var materials = MaterialsMap;
        Save(record);
        materials[record] = CreateAfterEdit(record);
        ShowWhereMissing(record.Name);
    }

    public void Save(LevelMaterial record)
    {
        var file = FileOf(record);
        materialStorage.Write(file, record);

        // Deletes the old file, which would otherwise be loaded as a second material next time.
        if (savedAs.TryGetValue(record, out var old) && old.File != file) materialStorage.Delete(old.File);
        savedAs[record] = (file, record.Name);
    }

    /// <summary>Copies the values of an edited copy to the record, and saves it. If saving fails, the record isn't changed.</summary>
    public void TakeOver(LevelMaterial record, LevelMaterial edited)
    {
        var original = record.Clone();
        CopyFrom(edited.Clone());
        try
        {
            Apply(record);
        }
        catch
        {
            CopyFrom(original);
            throw;
        }

        void CopyFrom(LevelMaterial values)
        {
            record.Name = values.Name;
            record.Shader = values.Shader;
            record.Properties = values.Properties;
        }
    }

    /// <summary>Saves an edited record, and updates the blocks that use its material.</summary>
    public void Apply(LevelMaterial record)
    {
        if (MaterialsMap[record].Shader == record.Shader) Edit(record);
        else Replace(record);
    }

    /// <summary>Saves an edited record, and copies its values to the existing material.</summary>
    public void Edit(LevelMaterial record)
    {
        Save(record);
        var material = MaterialsMap[record];
        material.Name = record.Name ?? "";

        // Copies all values from a new material, so that removed textures disappear too.
        material.CopyValuesFrom(CreateAfterEdit(record));

        // The material may have been renamed to a name that some blocks refer to.
        ShowWhereMissing(record.Name);
    }

    /// <summary>Saves a record and creates a new material for it, which replaces the old one in the editor.</summary>
    public void Replace(LevelMaterial record)
    {
        var old = MaterialsMap.GetValueOrDefault(record);
        Add(record);

        if (old is null || SceneManager.FindByTag(Tags.InGameEditor) is not { } editor) return;
        var replacement = MaterialsMap[record];
        foreach (var fragment in BlocksInEditor) fragment.Exchange(old, replacement);

        // Also replaces it on renderers that don't belong to a block's material slots.
        foreach (var renderer in editor.GetComponentsInChildren<Renderer>())
        {
            if (!renderer.SharedMaterials.Contains(old)) continue;
            renderer.SharedMaterials = [.. renderer.SharedMaterials.Select(used => ReferenceEquals(used, old) ? replacement : used)];
        }
    }

    public void Delete(LevelMaterial record)
    {
        materialStorage.Delete(savedAs.TryGetValue(record, out var saved) ? saved.File : FileOf(record));
        savedAs.Remove(record);
        if (!MaterialsMap.Remove(record, out var material)) return;
        EngineObject.DestroyNow(material);
        DestroyUnusedTextures(LevelMaterials);

        // Inner blocks come first, since a group shows their materials.
        foreach (var fragment in Enumerable.Reverse(BlocksInEditor)) fragment.ReplaceDeleted();
    }

    /// <summary>Shows a material on the blocks that refer to its name, but couldn't find it so far.</summary>
    private void ShowWhereMissing(string? name)
    {
        if (GetMaterial(name) is not { } material) return;
        foreach (var fragment in Enumerable.Reverse(BlocksInEditor)) fragment.ShowWhereMissing(material, this);
    }

    /// <summary>
    /// Returns the file name for a record. It stays the same until the material is renamed. A change of case doesn't count as renaming,
    /// since some file systems ignore case.
    /// </summary>
    private string FileOf(LevelMaterial record)
    {
        var hasOldName = savedAs.TryGetValue(record, out var saved) && saved.Name.InvariantIgnore(record.Name);
        return hasOldName ? saved.File : Utils.CheckFileName(record.Name) + Extension;
    }

    /// <summary>Creates the materials of all stored records. They stay in memory until another level opens.</summary>
    private OrderedDictionary<LevelMaterial, Material> CreateAll()
    {
        LevelMemory.RegisterCache(this, ClearCache);

        // ReadTexture() fills this set, and skips the textures in it.
        unreadableTextures = [];
        var materials = new OrderedDictionary<LevelMaterial, Material>();
        foreach (var file in materialStorage.Files())
        {
            if (materialStorage.Read(file) is not { } record) continue;

            // If one record is damaged, the other materials are still created.
            try
            {
                materials[record] = CreateMaterial(record);
                savedAs[record] = (file, record.Name);
            }
            catch (Exception error)
            {
                materialStorage.Logger.LogError(error, $"Cannot create material [{record.Name}]");
            }
        }

        unreadableTextures = null;
        return materials;
    }

    private void ClearCache()
    {
        materialsMap = null;
        savedAs.Clear();
        sourceTextures.Clear();
    }

    /// <summary>Destroys the textures that an edited record no longer uses, and creates its new material.</summary>
    private Material CreateAfterEdit(LevelMaterial record)
    {
        DestroyUnusedTextures([.. LevelMaterials, record]);
        return CreateMaterial(record);
    }

    /// <summary>Destroys the textures that no material uses, such as those that an author only tried out.</summary>
    private void DestroyUnusedTextures(List<LevelMaterial> records)
    {
        var usedPaths = records.SelectMany(record => record.Properties)
            .Select(property => (property.Value as LevelMaterialTexture?)?.Path).ToHashSet();
        foreach (var (path, texture) in sourceTextures.ToList())
        {
            if (usedPaths.Contains(path)) continue;
            sourceTextures.Remove(path);
            EngineObject.DestroyNow(texture);
        }
    }

    /// <summary>Sets one stored value on the material.</summary>
    private void ApplyProperty(Material material, LevelMaterialProperty property)
    {
        switch (property.Type)
        {
            case LevelMaterialPropertyType.Float:
                material.SetFloat(property.Key, (float)property.Value!);
                break;
            case LevelMaterialPropertyType.Bool:
                material.SetKeyword(property.Key, property.Value is true);
                break;
            case LevelMaterialPropertyType.Mode:
                material.SetupMaterialWithBlendMode(property.Value as MaterialExtensions.Mode? ?? MaterialExtensions.Mode.Opaque);
                break;
            case LevelMaterialPropertyType.Color:
                material.SetColor(property.Key, property.Value as Color? ?? Color.Black);
                break;
            case LevelMaterialPropertyType.Texture:
                if (property.Value is LevelMaterialTexture { Path.Length: > 0 } texture)
                    material.SetTexture(property.Key, ReadTexture(texture));
                break;
            default:
                throw new ArgumentOutOfRangeException(nameof(property), property.Type, $"[{property.Key}] has no type.");
        }
    }

    /// <summary>Loads the texture of a material. If it can't be read, a magenta one is used instead.</summary>
    private Texture2D ReadTexture(LevelMaterialTexture reference)
    {
        var path = reference.Path!;

        // While all materials are created, don't try a broken file twice, and stop reading files after too many broken ones.
        var skipsReading = unreadableTextures != null
            && (unreadableTextures.Contains(path) || unreadableTextures.Count >= MaxUnreadableTextures);
        if (skipsReading) return CreateMissingTexture();
        if (textureStorage.Read(path) is not { } source)
        {
            unreadableTextures?.Add(path);
            return CreateMissingTexture();
        }

        sourceTextures[path] = source;
        return new Texture2D(source)
        {
            Name = Path.GetFileNameWithoutExtension(path),
            FilterMode = reference.FilterMode,
            WrapMode = reference.TextureWrapMode,
        };
    }

    /// <summary>Creates a magenta texture, so that authors notice the missing file.</summary>
    private static Texture2D CreateMissingTexture()
    {
        var texture = new Texture2D(2, 2);
        for (var i = 0; i < 4; i++) texture.SetPixel(i % 2, i / 2, Color.Magenta);
        texture.Apply();
        return texture;
    }
}
