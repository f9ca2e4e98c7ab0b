using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>Makes the materials of a level or block from its records, and keeps records, files and materials in sync.</summary>
public sealed class MaterialProvider(ResourceStorage<LevelMaterial> materialStorage, ResourceStorage<Texture2D> textureStorage)
{
    /// <summary>After this many unreadable pictures no more are tried, since each may be a large file that is read in vain.</summary>
    private const int MaxUnreadablePictures = 30;

    private const string Extension = ".json";

    private readonly Dictionary<string, Texture2D> pictures = [];

    /// <summary>The file of each record, and the material's name when it was stored there. The two names may differ.</summary>
    private readonly Dictionary<LevelMaterial, (string File, string? Name)> savedAs = [];
    private OrderedDictionary<LevelMaterial, Material>? materialsMap;

    /// <summary>Pictures that can't be read. Only set while all materials are made, since an author may repair a picture later.</summary>
    private HashSet<string>? unreadable;

    public OrderedDictionary<LevelMaterial, Material> MaterialsMap => materialsMap ??= CreateAll();

    public List<LevelMaterial> LevelMaterials => [.. MaterialsMap.Keys];

    public List<Material> Materials => [.. MaterialsMap.Values];

    /// <summary>Includes the names of files that can't be read, so that no new material replaces them.</summary>
    public IEnumerable<string> TakenNames =>
        materialStorage.Files().Select(file => file.RemoveFromEnd(Extension)).Union(LevelMaterials.Select(record => record.Name!));

    /// <summary>
    /// Includes the names of deleted materials that blocks still refer to. These blocks would show a new material of that name, so only an
    /// author may choose such a name.
    /// </summary>
    public IEnumerable<string> KnownNames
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
        // Reads the existing files first, otherwise the new one would already be among them.
        var materials = MaterialsMap;
        Save(record);
        materials[record] = CreateAfterEdit(record);
        ShowWhereMissed(record.Name);
    }

    public void Save(LevelMaterial record)
    {
        var file = FileOf(record);
        materialStorage.Write(file, record);

        // Deletes the old file, which would otherwise be loaded as a second material next time.
        if (savedAs.TryGetValue(record, out var old) && old.File != file) materialStorage.Delete(old.File);
        savedAs[record] = (file, record.Name);
    }

    /// <summary>Gives a record the name and the values of an edited copy. If that can't be written, nothing changes.</summary>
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

    /// <summary>Saves and shows a record that was edited.</summary>
    public void Apply(LevelMaterial record)
    {
        if (MaterialsMap[record].Shader == record.Shader) Edit(record);
        else Replace(record);
    }

    /// <summary>Saves an edited record, and shows its new values wherever the material is used.</summary>
    public void Edit(LevelMaterial record)
    {
        Save(record);
        var material = MaterialsMap[record];
        material.Name = record.Name ?? "";

        // Takes all values from a newly made material, so that a texture that was removed disappears too.
        material.CopyValuesFrom(CreateAfterEdit(record));
        ShowWhereMissed(record.Name);
    }

    /// <summary>Makes a new material, and shows it wherever the level in the editor shows the old one.</summary>
    public void Replace(LevelMaterial record)
    {
        var old = MaterialsMap.GetValueOrDefault(record);
        Add(record);

        if (old is null || SceneManager.FindByTag(Tags.InGameEditor) is not { } editor) return;
        var replacement = MaterialsMap[record];
        foreach (var fragment in BlocksInEditor) fragment.Exchange(old, replacement);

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
        DestroyUnusedPictures(LevelMaterials);

        // Inner blocks first, since a group shows their materials.
        foreach (var fragment in Enumerable.Reverse(BlocksInEditor)) fragment.ReplaceDeleted();
    }

    /// <summary>Shows a new material on all blocks that already refer to its name, such as that of a deleted material.</summary>
    private void ShowWhereMissed(string? name)
    {
        if (GetMaterial(name) is not { } material) return;
        foreach (var fragment in Enumerable.Reverse(BlocksInEditor)) fragment.ShowWhereMissed(material, this);
    }

    /// <summary>The file only changes if the material gets another name. Case doesn't count, since some file systems ignore it.</summary>
    private string FileOf(LevelMaterial record)
    {
        var hasOldName = savedAs.TryGetValue(record, out var saved) && saved.Name.InvariantIgnore(record.Name);
        return hasOldName ? saved.File : Utils.CheckFileName(record.Name) + Extension;
    }

    /// <summary>Makes the materials of all records that the level or block has stored.</summary>
    private OrderedDictionary<LevelMaterial, Material> CreateAll()
    {
        LevelMemory.RegisterCache(this, ClearCache);

        // While this set exists, it collects the pictures that can't be read.
        unreadable = [];
        var materials = new OrderedDictionary<LevelMaterial, Material>();
        foreach (var file in materialStorage.Files())
        {
            if (materialStorage.Read(file) is not { } record) continue;

            // If one record is damaged, the level's other materials are still made.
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

        unreadable = null;
        return materials;
    }

    private void ClearCache()
    {
        materialsMap = null;
        savedAs.Clear();
        pictures.Clear();
    }

    /// <summary>Makes the material of a new or edited record, and first frees the pictures that it no longer uses.</summary>
    private Material CreateAfterEdit(LevelMaterial record)
    {
        DestroyUnusedPictures([.. LevelMaterials, record]);
        return CreateMaterial(record);
    }

    /// <summary>Frees the pictures that none of the materials uses, such as those that an author only tried out.</summary>
    private void DestroyUnusedPictures(List<LevelMaterial> records)
    {
        var usedPaths = records.SelectMany(record => record.Properties)
            .Select(property => (property.Value as LevelMaterialTexture?)?.Path).ToHashSet();
        foreach (var (path, picture) in pictures.ToList())
        {
            if (usedPaths.Contains(path)) continue;
            pictures.Remove(path);
            EngineObject.DestroyNow(picture);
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

    /// <summary>Reads the picture that a material refers to. If it can't be read, a magenta texture takes its place.</summary>
    private Texture2D ReadTexture(LevelMaterialTexture reference)
    {
        var path = reference.Path!;

        // Reading a large file in vain takes time, so no picture is tried twice, and none after too many failures.
        var skipsReading = unreadable != null && (unreadable.Contains(path) || unreadable.Count >= MaxUnreadablePictures);
        if (skipsReading) return CreateMissingTexture();
        if (textureStorage.Read(path) is not { } picture)
        {
            unreadable?.Add(path);
            return CreateMissingTexture();
        }

        pictures[path] = picture;
        return new Texture2D(picture)
        {
            Name = Path.GetFileNameWithoutExtension(path),
            FilterMode = reference.FilterMode,
            WrapMode = reference.TextureWrapMode,
        };
    }

    /// <summary>In magenta, so that authors see at once that a picture is missing.</summary>
    private static Texture2D CreateMissingTexture()
    {
        var texture = new Texture2D(2, 2);
        for (var i = 0; i < 4; i++) texture.SetPixel(i % 2, i / 2, Color.Magenta);
        texture.Apply();
        return texture;
    }
}
